import { randomBytes } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { administration } from "#sandbox/admin";
import { contentMetadata } from "#sandbox/cms";
import { demoAccounts } from "#sandbox/demo";
import { history } from "#sandbox/history";
import { home } from "#sandbox/home";
import { insurer } from "#sandbox/insurer";
import { type Family, FolderInUse, startSandbox, Tokens } from "#sandbox/kernel";
import { mailbox } from "#sandbox/mailbox";
import { publications } from "#sandbox/publications";
import { retention } from "#sandbox/retention";
import { signIn } from "#sandbox/signin";
import { contentStorage } from "#sandbox/storage";
import { workflow } from "#sandbox/workflow";
import { workspaces } from "#sandbox/workspaces";
import { OptionError, type Options, readOptions } from "./options.ts";
import { archive } from "./seed/archive.ts";

/** The services of the platform, one family a line. */
const families = ({ tokenLife, archive: size }: Options): Family[] => [
  home,
  administration,
  signIn(tokenLife),
  demoAccounts,
  contentMetadata,
  contentStorage,
  retention,
  workspaces,
  publications,
  workflow,
  history,
  mailbox,
  insurer,
  ...(size ? [archive(size)] : []),
];

try {
  const options = readOptions();
  mkdirSync(options.folder, { recursive: true });
  const tokens = new Tokens(readKey(options.folder));
  const sandbox = await startSandbox({ ...options, tokens, families: families(options) });
  console.log(`sandbox ${sandbox.address}`);
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) {
    process.once(signal, async () => {
      await sandbox.stop();
      process.exit();
    });
  }
} catch (error) {
  console.error(explain(error as NodeJS.ErrnoException));
  process.exit(1);
}

/** The key that signs tokens outlives a reset, so that nobody is signed out by it. */
function readKey(folder: string): Buffer {
  const path = join(folder, "signing-key");
  if (!existsSync(path)) writeFileSync(path, randomBytes(32), { mode: 0o600 });
  return readFileSync(path);
}

/** What went wrong and what to do, where that is known; else all that there is. */
function explain(error: NodeJS.ErrnoException & { port?: number }): string | Error {
  if (error instanceof FolderInUse) {
    return `${error.message}. Use that sandbox, or give this one a folder of its own: --data <folder>`;
  }
  if (error.code === "EADDRINUSE") {
    return `Port ${error.port} is in use. Stop the program that holds it, or choose another port: --sandbox-port <number> at the start of the app, --port <number> at that of the sandbox alone`;
  }
  const isMistyped = error instanceof OptionError || error.code?.startsWith("ERR_PARSE_ARGS");
  return isMistyped ? error.message : error;
}
