import { defineConfig } from "vite";

/** The two Node programs: the desktop host and the sandbox. Packages stay in node_modules. */
export default defineConfig({
  publicDir: false,
  build: {
    ssr: true,
    outDir: "dist",
    emptyOutDir: true,
    target: "node20",
    rollupOptions: {
      input: { host: "host/main.ts", sandbox: "sandbox/main.ts" },
      output: { entryFileNames: "[name].js" },
    },
  },
});
