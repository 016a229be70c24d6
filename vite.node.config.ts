import { defineConfig } from "vite";

/** The Node programs: the host, for a browser and for installed apps, and the sandbox. Packages stay in node_modules. */
export default defineConfig({
  // The preload script runs as it stands.
  publicDir: "host/desktop/electron/preload",
  build: {
    ssr: true,
    outDir: "dist",
    emptyOutDir: true,
    target: "node20",
    rollupOptions: {
      input: {
        host: "host/main.ts",
        electron: "host/electron.ts",
        sandbox: "sandbox/main.ts",
        "documents-worker": "sandbox/documents/worker/main.ts",
      },
      // Chunks lie beside the entries, so that any of them finds the worker by its name.
      output: { entryFileNames: "[name].js", chunkFileNames: "[name]-[hash].js" },
    },
  },
});
