import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";

/** The page: the app and every embeddable element, with shared chunks. */
export default defineConfig({
  plugins: [react()],
  envPrefix: "REACT_APP_",
  publicDir: "public",
  build: { outDir: "build", emptyOutDir: true, target: "es2023" },
});
