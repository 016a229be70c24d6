import { readFileSync } from "node:fs";
import { init } from "@embedpdf/pdfium";
import { Engine, StandInFonts } from "#pdf";
import { DocumentError } from "../model.ts";
import { pathOf } from "./fonts.ts";
import { readWasm } from "./page.ts";

export const engine = new Engine(await init({ wasmBinary: await readWasm("@embedpdf/pdfium/pdfium.wasm") }));
export const standInFonts = new StandInFonts(engine, (script, isBold) =>
  readFileSync(pathOf(script, isBold)),
);
export const pdfium = engine.api;

/**
 * `use` must be finished with the page when it returns: the handle is closed then, even if a
 * returned promise is still pending.
 */
export function withPage<T>(document: number, index: number, use: (page: number) => T): T {
  const page = pdfium.FPDF_LoadPage(document, index);
  if (!page) throw new DocumentError(`Page ${index + 1} is damaged`);
  try {
    return use(page);
  } finally {
    pdfium.FPDF_ClosePage(page);
  }
}
