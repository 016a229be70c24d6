import { create } from "zustand";
import { type JsonRecord, parseExactJson, readRecord } from "#base/json";
import { failure, type Result, success } from "#base/result";

/** Something stored that a file's model would take the place of. */
interface Replaced {
  name: string;
  /** A sentence on it. */
  text: string;
}

/** What was read from a file. */
export interface Conversion {
  model: JsonRecord;
  /** What the service changed or left out, one line each. */
  warnings: readonly string[];
  /** Stored models with the same key take each other's place. */
  key?: string;
  replaced?: readonly Replaced[];
  /** It may refer to models of the other files, so those are stored first. */
  needsOthers?: boolean;
}

export interface ImportedFile {
  name: string;
  state: "waiting" | "running" | "done" | "failed";
  /** Why it failed. */
  problem?: string;
  /** What the conversion changed or left out. */
  warnings?: readonly string[];
}

export interface FileImport {
  /** In components. */
  useFiles(): readonly ImportedFile[];
  /** Tries a failed file again. */
  again(position: number): Promise<void>;
  /** Skips the files that are still waiting. */
  stop(): void;
}

/** How files become stored models. */
export interface FileImporter {
  read(file: File, signal: AbortSignal): Promise<Result<Conversion>>;
  /** Asked once for all files, before any is stored. Without it, files replace what is stored. */
  mayReplace?(replaced: readonly Replaced[]): Promise<boolean>;
  store(model: JsonRecord, signal: AbortSignal, file: File): Promise<Result<unknown>>;
  /** Called after each model that was stored. */
  onImported(): void;
}

/** Stores the models of files, one after the other. */
export function startImport(importer: FileImporter, files: readonly File[]): FileImport {
  const ending = new AbortController();
  const useFiles = create<readonly ImportedFile[]>(() =>
    files.map(({ name }) => ({ name, state: "waiting" })),
  );
  const change = (position: number, changes: Partial<ImportedFile>) =>
    useFiles.setState(
      (present) => present.map((file, place) => (place === position ? { ...file, ...changes } : file)),
      true,
    );

  const fail = (position: number, problem: string) => change(position, { state: "failed", problem });

  async function read(position: number, file: File): Promise<Conversion | null> {
    change(position, { state: "running", problem: undefined, warnings: [] });
    const conversion = await importer.read(file, ending.signal);
    if (!conversion.ok) {
      fail(position, conversion.reason);
      return null;
    }
    // They stay if the model is refused, since they may be the reason.
    change(position, { state: "waiting", warnings: conversion.data.warnings });
    return conversion.data;
  }

  async function store(position: number, file: File, { model }: Conversion): Promise<boolean> {
    change(position, { state: "running" });
    const stored = await importer.store(model, ending.signal, file);
    if (stored.ok) {
      change(position, { state: "done" });
      importer.onImported();
    } else fail(position, stored.reason);
    return stored.ok;
  }

  /** Reads all files first, so that the user is asked once about what they replace. */
  async function run(positions: readonly number[]): Promise<void> {
    const conversions = new Map<number, Conversion>();
    for (const position of positions) {
      const file = files[position];
      const conversion = file && !ending.signal.aborted && (await read(position, file));
      if (conversion) conversions.set(position, conversion);
    }
    const replaced = [...conversions.values()].flatMap((conversion) => conversion.replaced ?? []);
    const mayReplace = replaced.length === 0 || ((await importer.mayReplace?.(replaced)) ?? true);
    const fileNames = new Map<string, string>();
    const turn = ({ needsOthers }: Conversion) => (needsOthers ? 1 : 0);
    const inOrder = [...conversions].sort(([, one], [, other]) => turn(one) - turn(other));
    for (const [position, conversion] of inOrder) {
      const file = files[position];
      if (!file || ending.signal.aborted) return;
      const { key = "", replaced } = conversion;
      const other = fileNames.get(key);
      if (!mayReplace && replaced?.length) fail(position, "Nothing was replaced.");
      else if (other !== undefined) fail(position, `It would replace the model of ${other}.`);
      else if ((await store(position, file, conversion)) && key) fileNames.set(key, file.name);
    }
  }
  void run([...files.keys()]);

  return {
    useFiles,
    again: (position) => run([position]),
    stop: () => ending.abort(),
  };
}

export async function readJsonFile(file: File): Promise<Result<Conversion>> {
  try {
    return success({ model: readRecord(parseExactJson(await file.text())), warnings: [] });
  } catch {
    return failure("Not a valid JSON");
  }
}
