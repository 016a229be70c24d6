/*
 * Builds the style sheet of the icon glyphs once, when the module is first imported.
 */
import { glyphRules, glyphs } from "#modelers/icons";
import { layeredStyleSheet } from "#modelers/kit";

export const glyphSheet = layeredStyleSheet(glyphRules(glyphs));
