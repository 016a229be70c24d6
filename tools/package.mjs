import { cpSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { buildChanged } from "./build.mjs";
import { readOptions, runCommand, Stop, say } from "./command.mjs";
import { installPackages } from "./packages.mjs";

const options = {
  win: { type: "boolean", help: "Packages for Windows. Without a system: for this one." },
  mac: { type: "boolean", help: "Packages for macOS." },
  linux: { type: "boolean", help: "Packages for Linux." },
  dir: { type: "boolean", help: "Makes the app's folder only, without an installer." },
  "update-url": {
    type: "string",
    help: "Address under which the installers and latest*.yml will be published.",
  },
  runtime: {
    type: "string",
    help: "Folder of an unpacked desktop runtime to use instead of downloading one.",
  },
  output: { type: "string", default: "release", help: "Folder for the results." },
  "no-build": { type: "boolean", help: "Uses the last build of the pages." },
};

await runCommand(async () => {
  const { values } = readOptions("npm run package -- [options]", options);
  // File names are appended to the address.
  const updateUrl = values["update-url"]?.replace(/\/?$/, "/") ?? "";
  installPackages();
  if (!values["no-build"]) await buildChanged(["build"]);

  const appFolder = resolve(".cache", `package-${process.pid}`);
  try {
    await assembleApp(appFolder, updateUrl);
    const { build } = await import("electron-builder");
    const systems = ["win", "mac", "linux"].filter((system) => values[system]);
    await build({
      ...Object.fromEntries(systems.map((system) => [system, []])),
      dir: values.dir,
      publish: "never",
      projectDir: appFolder,
      config: builderConfig({ ...values, updateUrl }),
    }).catch((error) => {
      throw new Stop(`Packaging failed: ${error.message}`);
    });
  } finally {
    rmSync(appFolder, { recursive: true, force: true });
  }
  say(
    `The results are in ${values.output}.${updateUrl ? "" : " Without --update-url they don't look for updates."}`,
  );
});

/** Collects what the installed app loads. The host is bundled with its packages, so the app has no node_modules. */
async function assembleApp(folder, updateUrl) {
  const { build } = await import("vite");
  await build({
    configFile: false,
    logLevel: "warn",
    publicDir: "host/desktop/electron/preload",
    define: { "import.meta.env.UPDATE_URL": JSON.stringify(updateUrl) },
    // The last two serve only a start from the checkout, which imports them on demand.
    ssr: { noExternal: true, external: ["electron", "playwright-core", "vite"] },
    build: { ssr: "host/electron.ts", outDir: join(folder, "dist"), target: "node20" },
  });
  cpSync("build", join(folder, "build"), { recursive: true });

  const { name, version, description, type, main } = readJson("package.json");
  writeFileSync(
    join(folder, "package.json"),
    JSON.stringify({ name, version, description, type, main, author: "KZR" }),
  );
  await writeIcons(join(folder, "resources"));
}

/** Writes the icon in each system's format. Both containers can hold a PNG, which saves the builder a download. */
async function writeIcons(folder) {
  const { initWasm, Resvg } = await import("@resvg/resvg-wasm");
  await initWasm(readFileSync("node_modules/@resvg/resvg-wasm/index_bg.wasm"));
  // Icons must be square, and the drawing isn't.
  const drawing = readFileSync("public/icon.svg", "utf8");
  const render = (size) =>
    new Resvg(`<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}">${drawing}</svg>`)
      .render()
      .asPng();
  const [large, small] = [render(1024), render(256)];

  const icns = Buffer.from("icns....ic10....");
  icns.writeUInt32BE(icns.length + large.length, 4);
  icns.writeUInt32BE(8 + large.length, 12);
  // One image of 256 × 256 pixels with 32 bits each, followed by its length and offset.
  const ico = Buffer.from("0000010001000000000001002000".padEnd(44, "0"), "hex");
  ico.writeUInt32LE(small.length, 14);
  ico.writeUInt32LE(ico.length, 18);

  mkdirSync(folder);
  writeFileSync(join(folder, "icon.png"), large);
  writeFileSync(join(folder, "icon.icns"), Buffer.concat([icns, large]));
  writeFileSync(join(folder, "icon.ico"), Buffer.concat([ico, small]));
}

function builderConfig({ output, runtime, updateUrl }) {
  return {
    appId: "example.kzr.lumetry",
    productName: "KZR Lumetry",
    electronVersion: readJson("node_modules/electron/package.json").version,
    electronDist: runtime && resolve(runtime),
    directories: { output: resolve(output), buildResources: "resources" },
    files: ["dist", "build"],
    // Returning false tells the builder that there are no packages to install or collect.
    beforeBuild: () => false,
    // The host links to the macOS installer by this name.
    // biome-ignore lint/suspicious/noTemplateCurlyInString: a macro of the builder
    artifactName: "kzrlumetry-installer.${ext}",
    // On Windows the app registers the scheme itself when it starts.
    protocols: { name: "Lumetry", schemes: ["lumetry"] },
    publish: updateUrl ? { provider: "generic", url: updateUrl } : null,
    // The identity that the app sets when it starts: Windows assigns windows and notices to the shortcut that has the same.
    win: { target: "nsis", appId: "KZR Lumetry" },
    // The update feed for macOS needs the archive.
    mac: { target: ["dmg", "zip"], category: "public.app-category.developer-tools" },
    linux: { target: "AppImage", category: "Development" },
  };
}

function readJson(path) {
  return JSON.parse(readFileSync(path, "utf8"));
}
