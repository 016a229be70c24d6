import { randomBytes } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { parseArgs } from "node:util";
import { administration } from "#sandbox/admin";
import { contentMetadata } from "#sandbox/cms";
import { demoAccounts } from "#sandbox/demo";
import { home } from "#sandbox/home";
import { type Family, FolderInUse, startSandbox, Tokens } from "#sandbox/kernel";
import { signIn } from "#sandbox/signin";
import { contentStorage } from "#sandbox/storage";

const { values: options } = parseArgs({
  options: {
    /** 0 takes any free port. */
    port: { type: "string", default: "5100" },
    /** Folder for all records and files. */
    data: { type: "string", default: ".data/sandbox" },
    /** Starts with nothing but the sample data. */
    reset: { type: "boolean", default: false },
    /** Seconds after which an access token expires. */
    "token-life": { type: "string", default: "3600" },
  },
});

/** The services of the platform, one family a line. */
const families: Family[] = [
  home,
  administration,
  signIn(Number(options["token-life"])),
  demoAccounts,
  contentMetadata,
  contentStorage,
];

const folder = resolve(options.data);
mkdirSync(folder, { recursive: true });
try {
  const sandbox = await startSandbox({
    port: Number(options.port),
    folder,
    reset: options.reset,
    tokens: new Tokens(readKey()),
    families,
  });
  console.log(`sandbox ${sandbox.address}`);
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) {
    process.once(signal, async () => {
      await sandbox.stop();
      process.exit();
    });
  }
} catch (error) {
  console.error(explain(error));
  process.exit(1);
}

/** The key that signs tokens outlives a reset, so that nobody is signed out by it. */
function readKey(): Buffer {
  const path = join(folder, "signing-key");
  if (!existsSync(path)) writeFileSync(path, randomBytes(32), { mode: 0o600 });
  return readFileSync(path);
}

function explain(error: unknown): unknown {
  if (error instanceof FolderInUse) {
    return `${error.message}. Use that sandbox, or give this one a folder of its own: --data <folder>`;
  }
  if ((error as NodeJS.ErrnoException).code !== "EADDRINUSE") return error;
  return `Port ${options.port} is in use. Stop the program that holds it, or choose another port: --port <number>`;
}
