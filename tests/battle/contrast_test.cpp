/*
 * Draws two texts on a blue ground and checks that only those below the demanded contrast are
 * reported.
 */
#include "tools/drive/contrast.h"

#include <gtest/gtest.h>

#include "display/bitmap.h"
#include "display/text_field.h"

using namespace qor;

TEST(Contrast, FindsTextsWithTooLittleContrast) {
    Stage stage(200, 60);
    SoftwareRenderer screen(stage);
    Bitmap ground(std::make_shared<BitmapData>(200, 60, 0xFF2842B3));  // the colour of buttons
    TextField white(DISPLAY_FONT, 14, 0xFFFFFF), blue(DISPLAY_FONT, 14, 0x7080D0);
    white.setText("Play");
    blue.setText("Back");
    blue.y = 30;
    stage.add(ground);
    stage.add(white);
    stage.add(blue);
    // The light blue text lies between both limits: it fails at 4.5 but passes at 1.5, while white
    // passes at both.
    const std::string weak = lowContrastTexts(stage, screen, 4.5);
    EXPECT_NE(weak.find("Back"), std::string::npos) << weak;
    EXPECT_EQ(weak.find("Play"), std::string::npos) << weak;
    EXPECT_EQ(lowContrastTexts(stage, screen, 1.5), "");
    // The check must leave the text fields visible.
    EXPECT_TRUE(white.visible);
}
