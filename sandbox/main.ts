/*
 * Runs the sandbox as a program of its own. It reads the options, makes the folder and the signing
 * key ready, and hands both to startSandbox together with the service factories. All of this
 * happens in one try while the module loads, so a failure of any step ends in the same catch,
 * which prints what explain makes of the error and exits with 1. After a good start the address is
 * printed and signals stop the sandbox.
 */
import { randomBytes } from "node:crypto";
import { existsSync, mkdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { FolderInUse, type ServiceFactory, startSandbox, Tokens, writeWhole } from "#sandbox/kernel";
import { archive, configuration, withSamples } from "#sandbox/samples";
import { administration } from "#sandbox/services/admin";
import { capture } from "#sandbox/services/capture";
import { contentMetadata } from "#sandbox/services/cms";
import { communications } from "#sandbox/services/communications";
import { decision } from "#sandbox/services/decision";
import { demoAccounts } from "#sandbox/services/demo";
import { forms } from "#sandbox/services/forms";
import { history } from "#sandbox/services/history";
import { home } from "#sandbox/services/home";
import { insurer } from "#sandbox/services/insurer";
import { mailbox } from "#sandbox/services/mailbox";
import { messaging } from "#sandbox/services/messaging";
import { publications } from "#sandbox/services/publications";
import { reporting } from "#sandbox/services/reporting";
import { retention } from "#sandbox/services/retention";
import { risk } from "#sandbox/services/risk";
import { signature } from "#sandbox/services/signature";
import { signIn } from "#sandbox/services/signin";
import { contentStorage } from "#sandbox/services/storage";
import { workflow } from "#sandbox/services/workflow";
import { workspaces } from "#sandbox/services/workspaces";
import { OptionError, type Options, readOptions } from "./options.ts";

/** Raising it takes away what the user has stored, unless a step converts the records of the version before. */
const dataVersion = "3";

/** The services of the platform. */
const factories = ({ tokenLife, archive: size }: Options): ServiceFactory[] => [
  home,
  administration,
  signIn(tokenLife),
  demoAccounts,
  contentMetadata,
  contentStorage,
  retention,
  workspaces,
  publications,
  capture,
  workflow,
  history,
  decision,
  forms,
  signature,
  messaging,
  communications,
  reporting,
  risk,
  mailbox,
  insurer,
  configuration,
  ...(size ? [archive(size)] : []),
];

/**
 * Each text is the middle of a sentence that explain completes with the port before it and the
 * advice after it. Both tables have to stand above the try: explain runs while the module is still
 * loading, and a const further down would not be set yet.
 */
const portProblems: Record<string, string> = {
  EADDRINUSE: "is in use. Stop the program that holds it, or choose",
  // Windows sets ports aside for virtual machines.
  EACCES: "can't be used here. Choose",
};

const diskProblems: Record<string, string> = {
  ENOSPC: "The disk is full.",
  EROFS: "The disk is read-only.",
  EACCES: "The folder belongs to somebody else.",
};

/**
 * Declared outside the try because explain names the folder after the try has failed.
 */
let folder = "";
try {
  const options = readOptions();
  folder = options.folder;
  // Comes before readKey, which may write its file into this folder. With recursive, a folder that
  // exists already is no error.
  mkdirSync(folder, { recursive: true });
  const tokens = new Tokens(readKey(folder));
  const sandbox = await startSandbox({
    ...options,
    dataVersion,
    tokens,
    factories: factories(options).map(withSamples),
  });
  if (sandbox.setAside) {
    console.error(
      `The sandbox starts with new samples. Your data of an earlier version is in ${sandbox.setAside}`,
    );
  }
  console.log(`sandbox ${sandbox.address}`);
  // A handler set by once is gone before it runs, so a second signal of the same kind during a
  // slow stop gets Node's default and ends the process at once.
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
  // An empty file counts as no key, so a new one takes its place.
  const kept = existsSync(path) ? readFileSync(path) : Buffer.alloc(0);
  if (kept.length > 0) return kept;
  const key = randomBytes(32);
  // The key is on disk before a token is signed with it. Otherwise a failed write would leave
  // tokens that the next start can't verify.
  writeWhole(path, key);
  return key;
}

/** A message with advice for known errors; otherwise the error itself. */
function explain(error: NodeJS.ErrnoException & { port?: number }): string | Error {
  // EACCES stands in both tables. The system call tells them apart: from listen it concerns the
  // port, from anything else the folder, so this check has to come before that of the disk.
  const portProblem = error.syscall === "listen" && portProblems[error.code ?? ""];
  if (portProblem) {
    return `Port ${error.port} ${portProblem} another port: --sandbox-port <number> at the start of the app, --port <number> at that of the sandbox alone`;
  }
  const diskProblem = diskProblems[error.code ?? ""];
  if (diskProblem)
    return `${diskProblem} Data can't be kept in ${folder}. Choose another folder: --data <folder>`;
  if (error instanceof FolderInUse) {
    return `${error.message}. Use that sandbox, or give this one a folder of its own: --data <folder>`;
  }
  // A mistyped option needs its message alone. An unknown error is returned whole, so that
  // console.error prints its stack too.
  const isMistyped = error instanceof OptionError || error.code?.startsWith("ERR_PARSE_ARGS");
  return isMistyped ? error.message : error;
}
