import { createHash } from "node:crypto";
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { runNode } from "./children.mjs";
import { Stop, say } from "./command.mjs";

const hostFolders = ["host", "sandbox"];
/** What both kinds of products are made of. */
const sharedFolders = ["pdf", "base"];
const unbuilt = ["node_modules", "build", "dist", "shots", "journeys", "release", "docs", "app.config.json"];

/** The build outputs: the pages, and the Node programs that serve them. Each config fills a subfolder. */
const products = [
  {
    name: "the pages",
    folder: "build",
    configs: { "": "vite.config.ts", elements: "vite.elements.config.ts" },
    takes: (top) => !hostFolders.includes(top),
  },
  {
    name: "the host and the sandbox",
    folder: "dist",
    configs: { "": "vite.node.config.ts" },
    takes: (top) => [...hostFolders, ...sharedFolders].includes(top) || !statSync(top).isDirectory(),
  },
];

/** What has changed since its last build: the pages in build/, the programs in dist/. */
export const findChanged = (folders = ["build", "dist"]) =>
  products.filter((product) => {
    if (!folders.includes(product.folder)) return false;
    product.sources = fingerprint(product.takes);
    return !existsSync(product.folder) || readStamp(product) !== product.sources;
  });

/** Builds what has changed. */
export async function buildChanged(folders) {
  const changed = findChanged(folders);
  if (changed.length === 0) return;
  say(`Building ${changed.map((product) => product.name).join(", and ")} …`);
  await Promise.all(changed.map(build));
}

/** Vitest calls this before the first journey. */
export const setup = () => buildChanged();

/** Builds into a temporary folder and renames it, so that a running server never sees a partial build. */
async function build({ name, folder, configs, sources }) {
  const fresh = join(".cache", `${folder}-${process.pid}`);
  const stale = `${fresh}-old`;
  try {
    const outputs = await Promise.all(
      Object.entries(configs).map(([part, config]) => {
        // Each process has its own empty folder, so concurrent builds don't interfere.
        const place = ["--outDir", join(fresh, part), "--no-emptyOutDir", "--bypass-lock"];
        return runNode(
          "node_modules/vite/bin/vite.js",
          "build",
          "--config",
          config,
          ...place,
          "--logLevel",
          "warn",
        );
      }),
    );
    const failure = outputs.find(({ code }) => code !== 0);
    if (failure) throw new Stop(`${failure.output}\nBuilding ${name} failed. See the error above.`);
    if (existsSync(folder)) await rename(folder, stale);
    try {
      await rename(fresh, folder);
    } catch (error) {
      if (existsSync(stale)) await rename(stale, folder);
      throw error;
    }
    writeFileSync(stampFile({ folder }), sources);
    remove(stale);
  } finally {
    remove(fresh);
  }
}

const remove = (folder) => rmSync(folder, { recursive: true, force: true, maxRetries: 5 });

/** Windows refuses it while another program has a file open, such as a virus scanner. */
async function rename(from, to) {
  for (let attempt = 1; ; attempt++) {
    try {
      return renameSync(from, to);
    } catch (error) {
      if (!["EPERM", "EBUSY", "EACCES"].includes(error.code)) throw error;
      if (attempt === 20)
        throw new Stop(`Another program has files in ${from} open. Close it, and build again.`);
      await pause(100);
    }
  }
}

/** A hash of the sources' paths, sizes and modification times. */
function fingerprint(takes) {
  const hash = createHash("sha1");
  const visit = (path) => {
    const entry = statSync(path);
    if (entry.isDirectory()) {
      for (const name of readdirSync(path).sort()) visit(join(path, name));
    } else if (!/\.(test|bench)\.|\.md$/.test(path)) {
      hash.update(`${path}|${entry.size}|${entry.mtimeMs}\n`);
    }
  };
  for (const top of readdirSync(".").sort()) {
    if (!top.startsWith(".") && !unbuilt.includes(top) && takes(top)) visit(top);
  }
  return hash.digest("hex");
}

const stampFile = ({ folder }) => join(".cache", `${folder}.stamp`);

function readStamp(product) {
  mkdirSync(".cache", { recursive: true });
  return existsSync(stampFile(product)) ? readFileSync(stampFile(product), "utf8") : "";
}
