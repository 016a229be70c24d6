import { randomBytes } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { parseArgs } from "node:util";
import { administration } from "#sandbox/admin";
import { contentMetadata } from "#sandbox/cms";
import { clearData, type Family, startSandbox, Tokens } from "#sandbox/kernel";
import { signIn } from "#sandbox/signin";
import { contentStorage } from "#sandbox/storage";

const { values: options } = parseArgs({
  options: {
    port: { type: "string", default: "5100" },
    data: { type: "string", default: ".data/sandbox" },
    reset: { type: "boolean", default: false },
    "token-life": { type: "string", default: "3600" },
  },
});
const port = Number(options.port);
const folder = resolve(options.data);

mkdirSync(folder, { recursive: true });
const tokens = new Tokens(readKey(folder));

/** The services of the platform, one family a line. */
const families: Family[] = [
  administration,
  signIn(Number(options["token-life"])),
  contentMetadata,
  contentStorage,
];

if (options.reset) clearData(folder);
try {
  const sandbox = await startSandbox({ port, folder, tokens, families });
  console.log(`sandbox http://localhost:${sandbox.port}`);
  for (const signal of ["SIGINT", "SIGTERM"] as const) {
    process.once(signal, async () => {
      await sandbox.stop();
      process.exit();
    });
  }
} catch (error) {
  if ((error as NodeJS.ErrnoException).code !== "EADDRINUSE") throw error;
  console.error(
    `Port ${port} is in use. Stop the program that holds it, or choose another port: --port ${port + 1}`,
  );
  process.exit(1);
}

/** The key that signs tokens outlives a reset, so that nobody is signed out by it. */
function readKey(folder: string): Buffer {
  const path = join(folder, "signing-key");
  if (!existsSync(path)) writeFileSync(path, randomBytes(32), { mode: 0o600 });
  return readFileSync(path);
}
