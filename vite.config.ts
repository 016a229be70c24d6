import react from "@vitejs/plugin-react";
import { defineConfig, type Plugin } from "vite";

/** Each icon comes in six weights. The app draws regular, bold and filled ones; the others stay out of its files. */
export const usedIconWeights: Plugin = {
  name: "used-icon-weights",
  apply: "build",
  transform: {
    filter: { id: /@phosphor-icons\/react\/dist\/defs\// },
    handler: (code) => code.replace(/\n {2}\[\n {4}"(?:duotone|light|thin)",[\s\S]*?\n {2}\],?/g, ""),
  },
};

/** The page: the app and every embeddable element, with shared chunks. */
export default defineConfig({
  plugins: [react(), usedIconWeights],
  envPrefix: "REACT_APP_",
  publicDir: "public",
  build: {
    outDir: "build",
    emptyOutDir: true,
    target: "es2023",
    // A folder's door only lists names, so a page loads no more of the folder than it uses.
    rolldownOptions: {
      output: {
        // Hundreds of small files would be slower to load, and larger when compressed.
        codeSplitting: {
          groups: [
            { name: "icons", test: /@phosphor-icons/, minShareCount: 2 },
            { name: "shell", test: /\/shell\//, minShareCount: 6 },
          ],
        },
      },
      treeshake: { moduleSideEffects: [{ test: /\/index\.ts$/, sideEffects: false }] },
    },
  },
});
