export { type GlyphName, glyphRules, glyphs } from "./glyphs.ts";
export { iconFontRules, iconFonts, inOrder } from "./icon-font.ts";
