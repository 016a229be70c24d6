import { readFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { type Script, withHeight } from "#pdf";
import { subsetFont } from "./font-subset.ts";
import { packagePath } from "./page.ts";

/** A package, and its regular and bold font, as seen from its script. */
const FONTS = {
  european: ["@expo-google-fonts/arimo", "400Regular/Arimo_400Regular.ttf", "700Bold/Arimo_700Bold.ttf"],
  arabic: ["@expo-google-fonts/amiri", "400Regular/Amiri_400Regular.ttf", "700Bold/Amiri_700Bold.ttf"],
  japanese: ["@embedpdf/fonts-jp", "../fonts/NotoSansJP-Regular.otf", "../fonts/NotoSansJP-Bold.otf"],
  korean: ["@embedpdf/fonts-kr", "../fonts/NotoSansKR-Regular.otf", "../fonts/NotoSansKR-Bold.otf"],
  chinese: ["@embedpdf/fonts-sc", "../fonts/NotoSansHans-Regular.otf", "../fonts/NotoSansHans-Bold.otf"],
} as const;

/** As wide as Courier. */
const FIXED_WIDTH = "@expo-google-fonts/cousine/400Regular/Cousine_400Regular.ttf";

export function pathOf(script: Script, isBold: boolean): string {
  const [name, regular, bold] = FONTS[script];
  return join(dirname(packagePath(name)), isBold ? bold : regular);
}

/** A font file that has only some letters, and says that they are from `lowest` to `highest`, in font sizes. */
export function openFont(
  script: Script,
  isFixedWidth: boolean,
  lowest: number,
  highest: number,
  letters: Iterable<string>,
): Buffer {
  const path = isFixedWidth && script === "european" ? packagePath(FIXED_WIDTH) : pathOf(script, false);
  return withHeight(subsetFont(readFileSync(path), letters), lowest, highest);
}
