import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { dirname, join } from "node:path";
import { initWasm, Resvg } from "@resvg/resvg-wasm";

/** Scale factor for high-density screens. */
const zoom = 2;

const { resolve } = createRequire(import.meta.url);

/** These are large, so they are read only for names that need them. */
const eastAsianFonts = [
  { letters: /\p{Script=Hangul}/u, name: "@embedpdf/fonts-kr", file: "NotoSansKR-Regular.otf" },
  {
    letters: /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/u,
    name: "@embedpdf/fonts-sc",
    file: "NotoSansHans-Regular.otf",
  },
];

let fonts: Promise<Buffer[]> | undefined;

/** Draws an SVG as PNG. Its texts have the typeface of the sandbox's pages. */
export async function toPng(svg: string): Promise<Buffer> {
  fonts ??= load();
  const needed = eastAsianFonts.filter(({ letters }) => letters.test(svg));
  const added = needed.map(({ name, file }) => readFile(join(dirname(resolve(name)), "../fonts", file)));
  const fontBuffers = [...(await fonts), ...(await Promise.all(added))];
  const font = { fontBuffers, defaultFontFamily: "IBM Plex Sans" };
  const drawing = new Resvg(svg, { font, fitTo: { mode: "zoom", value: zoom } });
  const image = drawing.render();
  try {
    return Buffer.from(image.asPng());
  } finally {
    image.free();
    drawing.free();
  }
}

async function load(): Promise<Buffer[]> {
  await initWasm(await readFile(resolve("@resvg/resvg-wasm/index_bg.wasm")));
  const files = [400, 600].map(
    (weight) => `@fontsource/ibm-plex-sans/files/ibm-plex-sans-latin-${weight}-normal.woff2`,
  );
  // Write the names with letters that the typeface's files lack, such as "ę", "ř" or "ع".
  files.push("@expo-google-fonts/arimo/400Regular/Arimo_400Regular.ttf");
  files.push("@expo-google-fonts/amiri/400Regular/Amiri_400Regular.ttf");
  return Promise.all(files.map((file) => readFile(resolve(file))));
}
