import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
import { iconFonts } from "./tools/vite/icon-fonts.ts";
import { lazyIcons, usedIconWeights } from "./tools/vite/icon-weights.ts";
import { locales } from "./tools/vite/locales.ts";
import { targets } from "./tools/vite/targets.ts";

/** The app's page. It loads an embeddable element only when a screen needs it. */
export default defineConfig({
  plugins: [react(), usedIconWeights, iconFonts, locales],
  // Settings come from the host, so that a change of them needs no build and no installer holds any.
  envDir: false,
  publicDir: "public",
  // With hot reload nothing is built, and the sandbox's viewer script asks for this module.
  resolve: { alias: { "/elements/viewer.js": "/viewer/define.ts" } },
  // Only workers import these, where the scan doesn't look. Finding them late would reload the page.
  optimizeDeps: {
    include: ["@embedpdf/pdfium", "bidi-js", "utif2"],
    rolldownOptions: { plugins: [lazyIcons] },
  },
  build: {
    outDir: "build",
    emptyOutDir: true,
    ...targets,
    // A folder's door only lists names, so a page loads no more of the folder than it uses.
    rolldownOptions: {
      output: {
        // Hundreds of small files would be slower to load, and larger when compressed.
        // The first screen loads both groups whole, so they hold only what many screens share, and no ciphers.
        codeSplitting: {
          groups: [
            { name: "icons", test: /@phosphor-icons\/react/, minShareCount: 6 },
            { name: "shell", test: /\/shell\/(?!credentials)/, minShareCount: 12 },
          ],
        },
      },
      // `diff` says of itself that it has none, in a file that the build doesn't read.
      treeshake: { moduleSideEffects: [{ test: /\/index\.ts$|node_modules\/diff\//, sideEffects: false }] },
    },
  },
});
