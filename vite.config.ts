import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";

/** The page: the app and every embeddable element, with shared chunks. */
export default defineConfig({
  plugins: [react()],
  envPrefix: "REACT_APP_",
  publicDir: "public",
  build: {
    outDir: "build",
    emptyOutDir: true,
    target: "es2023",
    // A folder's door only lists names, so a page loads no more of the folder than it uses.
    rolldownOptions: {
      treeshake: { moduleSideEffects: [{ test: /\/index\.ts$/, sideEffects: false }] },
    },
  },
});
