import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { initWasm, Resvg } from "@resvg/resvg-wasm";

/** Scale factor for high-density screens. */
const zoom = 2;

let fonts: Promise<Buffer[]> | undefined;

/** Draws an SVG as PNG. Its texts have the typeface of the sandbox's pages. */
export async function toPng(svg: string): Promise<Buffer> {
  fonts ??= load();
  const font = { fontBuffers: await fonts, defaultFontFamily: "IBM Plex Sans" };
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
  const { resolve } = createRequire(import.meta.url);
  await initWasm(await readFile(resolve("@resvg/resvg-wasm/index_bg.wasm")));
  const weights = [400, 600];
  return Promise.all(
    weights.map((weight) =>
      readFile(resolve(`@fontsource/ibm-plex-sans/files/ibm-plex-sans-latin-${weight}-normal.woff2`)),
    ),
  );
}
