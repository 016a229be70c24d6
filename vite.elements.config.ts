import { readFileSync } from "node:fs";
import { defineConfig, type Plugin } from "vite";
import { version } from "./package.json";
import { declarations } from "./tools/vite/declarations.ts";
import { embeddables } from "./tools/vite/embeddables.ts";
import { iconFonts } from "./tools/vite/icon-fonts.ts";
import { usedIconWeights } from "./tools/vite/icon-weights.ts";
import { locales } from "./tools/vite/locales.ts";
import { samplePageId, samplePages } from "./tools/vite/sample-pages.ts";
import { targets } from "./tools/vite/targets.ts";

const entries = Object.fromEntries(embeddables.map(({ name, folder }) => [name, `${folder}/define.ts`]));
const names = new Set(embeddables.flatMap(({ name }) => [name, `${name}-page`]));
const pageStyles = new Set(embeddables.flatMap((entry) => entry.pageStyles ?? []));
/** Hosts refer to page styles and help documents by name. */
const isPublicAsset = (name: string) => pageStyles.has(name) || name.endsWith(".pdf");

/** Lets hosts install the folder as a package, and tells its version and licenses. */
const packageFile: Plugin = {
  name: "package-file",
  generateBundle() {
    const source = JSON.stringify({ name: "lumetry-elements", version, type: "module" }, null, 2);
    this.emitFile({ type: "asset", fileName: "package.json", source });
    // `licenses.md` leaves out what only workers bundle.
    for (const name of ["utif2", "pako"]) {
      const license = readFileSync(`node_modules/${name}/LICENSE`);
      this.emitFile({ type: "asset", fileName: `license.${name}.txt`, source: license });
    }
  },
};

/**
 * Scripts bring their own styles, so an import on demand has none to load first. In place of the code that would add
 * links for them to the foreign page's head.
 */
const plainImports: Plugin = {
  name: "plain-imports",
  enforce: "pre",
  load: {
    filter: { id: /^\0vite\/preload-helper\.js$/ },
    handler: () => `
      export const __vitePreload = (load) => load();
      export const __vitePreloadThunk = async (load) => (await load())?.();`,
  },
};

/**
 * Lets the bundlers of hosts find the files beside the scripts, and leave imports alone whose address is known only in the
 * page. Minifying would drop the comments, so they come after it.
 */
const bundledAgain: Plugin = {
  name: "bundled-again",
  generateBundle(_options, bundle) {
    for (const chunk of Object.values(bundle)) {
      if (chunk.type === "chunk")
        chunk.code = chunk.code
          .replace(/\bnew URL\(`(?=\w[^`:]*`,import\.meta\.url\))/g, "$&./")
          .replace(
            /\bimport\((?=[\w$]+\)|`\$\{)/g,
            "$&/* webpackIgnore: true */ /* turbopackIgnore: true */ /* @vite-ignore */ ",
          );
    }
  },
};

/** Each embeddable as an ES module with a sample page. The folder works from any address. */
export default defineConfig({
  plugins: [
    plainImports,
    bundledAgain,
    usedIconWeights,
    iconFonts,
    locales,
    samplePages(embeddables),
    declarations(embeddables),
    packageFile,
  ],
  base: "./",
  publicDir: false,
  // They are started as modules. In another format, the TIFF decoder would miss its library for Deflate.
  worker: { format: "es" },
  build: {
    outDir: "build/elements",
    emptyOutDir: true,
    ...targets,
    // Preloading would add links to the foreign page's head.
    modulePreload: false,
    chunkSizeWarningLimit: 1500,
    license: { fileName: "licenses.md" },
    rolldownOptions: {
      input: {
        ...entries,
        ...Object.fromEntries(
          embeddables.flatMap((entry) => [
            [`${entry.name}-sample`, samplePageId(entry)],
            ...(entry.pageScript ? [[`${entry.name}-page`, `${entry.folder}/${entry.pageScript}`]] : []),
            ...(entry.pageStyles ? [[`${entry.name}-styles`, `${entry.folder}/${entry.pageStyles}`]] : []),
          ]),
        ),
      },
      preserveEntrySignatures: "exports-only",
      // All scripts lie in one folder, so an address relative to `import.meta.url` means the same in each.
      output: {
        entryFileNames: ({ name }) => (names.has(name) ? "[name].js" : "[name].[hash].js"),
        assetFileNames: ({ names }) =>
          names.some(isPublicAsset) ? "[name][extname]" : "assets/[name]-[hash][extname]",
        chunkFileNames: "chunk.[name].[hash].js",
        // Each script of its own compresses worse.
        codeSplitting: {
          groups: [
            // No element uses a part of these alone.
            { name: "react", test: /node_modules[\\/](?:react|react-dom|scheduler)[\\/]/ },
            { name: "sanitize", test: /base[\\/]sanitize[\\/]sanitize/ },
            // Small, and used by most elements. The rich-text editor alone needs no JSON.
            { name: "json", test: /base[\\/]json[\\/](?:exact|json)/ },
            // The rich-text editor loads it with the first file that is dropped.
            { name: "file", test: /base[\\/]file[\\/]data-url/ },
            // Small, and used by all editors except the one for rich text.
            { name: "small", test: /base[\\/](?:id|result|svg)/ },
            {
              name: "base",
              test: /base[\\/](?:keys[\\/](?:arrows|composing)|layers[\\/](?:focus|layer-host)|strings[\\/]script-folder|styles)|preload-helper|regular[\\/]x\.svg/,
            },
            // What every rich-text editor loads. It takes in all that it imports and no group above has.
            {
              name: "editing",
              test: /richtext[\\/](?:define|core|ui|plugin-loaders|editing[\\/](?!selected-lines)|html[\\/](?!table-grid|typed-document)|styles[\\/](?!font-families|notifications))/,
            },
          ],
        },
      },
      treeshake: { moduleSideEffects: [{ test: /\/index\.ts$/, sideEffects: false }] },
    },
  },
});
