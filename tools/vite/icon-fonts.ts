/*
 * Turns a set of SVG glyphs into a WOFF2 font while Vite loads modules. `load` runs the imported
 * module, has `toWoff2` convert its glyphs, and answers with a module that holds the font as a
 * data URL and the names. A name's place in that list gives its code point, so both must keep the
 * same order: the third glyph has 0xf103.
 */
import { Readable } from "node:stream";
import { buffer } from "node:stream/consumers";
import svg2ttf from "svg2ttf";
import { SVGIcons2SVGFontStream } from "svgicons2svgfont";
import { type Plugin, runnerImport } from "vite";
import { compress } from "wawoff2";

const query = "?icon-font";
const firstCodePoint = 0xf101;

/**
 * Makes an icon font of a module that is imported with `?icon-font`. The module's default export maps the names of the
 * glyphs to SVG documents, or to paths in a box of 256 × 256.
 */
export const iconFonts: Plugin = {
  name: "icon-fonts",
  enforce: "pre",
  async load(id) {
    if (!id.endsWith(query)) return undefined;
    const path = id.slice(0, -query.length);
    const { module } = await runnerImport<{ default: Record<string, string> }>(path, { configFile: false });
    const font = await toWoff2(module.default);
    const url = `data:font/woff2;base64,${font.toString("base64")}`;
    return {
      code: `export default ${JSON.stringify({ url, names: Object.keys(module.default) })}`,
      moduleType: "js",
    };
  },
};

async function toWoff2(svgs: Readonly<Record<string, string>>): Promise<Buffer> {
  const stream = new SVGIcons2SVGFontStream({ fontName: "icons", fontHeight: 1000, normalize: true });
  for (const [index, [name, svg]] of Object.entries(svgs).entries()) {
    if (!svg) throw new Error(`The glyph "${name}" has no SVG.`);
    // A document has to begin with `<`, without a space before it. Anything else is taken for path
    // data.
    const document = svg.startsWith("<") ? svg : `<svg viewBox="0 0 256 256"><path d="${svg}"/></svg>`;
    const metadata = { name, unicode: [String.fromCharCode(firstCodePoint + index)] };
    stream.write(Object.assign(Readable.from([document]), { metadata }));
  }
  stream.end();
  // With a fixed creation time, the font doesn't change from build to build.
  const ttf = svg2ttf((await buffer(stream)).toString(), { ts: 0 });
  return Buffer.from(await compress(Buffer.from(ttf.buffer)));
}
