export { type GlyphName, glyphRules, glyphs } from "./glyphs.ts";
export { type IconFont, iconFontRules, iconFonts, inOrder } from "./icon-font.ts";
