import { defineConfig } from "vite";
import { usedIconWeights } from "./vite.config.ts";

/** Each element as one script that any page can load, with all it needs inside. */
export default defineConfig({
  plugins: [usedIconWeights],
  // A page to try it on.
  publicDir: "modelers/workflow/sample",
  define: { "process.env.NODE_ENV": '"production"' },
  build: {
    outDir: "build/elements",
    emptyOutDir: true,
    target: "es2023",
    lib: {
      entry: { "workflow-modeler": "modelers/workflow/define.ts" },
      formats: ["iife"],
      name: "WorkflowModeler",
      fileName: (_format, name) => `${name}.js`,
    },
    rolldownOptions: {
      treeshake: { moduleSideEffects: [{ test: /\/index\.ts$/, sideEffects: false }] },
    },
  },
});
