import { create } from "zustand";
import { type JsonRecord, readRecord } from "#base/json";
import { failure, type Result, success } from "#base/result";

/** What was read from a file. */
export interface Conversion {
  model: JsonRecord;
  /** What the service changed or left out, one line each. */
  warnings: readonly string[];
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

  async function run(file: File, position: number): Promise<void> {
    change(position, { state: "running", problem: undefined, warnings: [] });
    const read = await importer.read(file, ending.signal);
    if (!read.ok) return change(position, { state: "failed", problem: read.reason });
    // They stay if the model is refused, since they may be the reason.
    change(position, { warnings: read.data.warnings });
    const stored = await importer.store(read.data.model, ending.signal, file);
    if (!stored.ok) return change(position, { state: "failed", problem: stored.reason });
    change(position, { state: "done" });
    importer.onImported();
  }

  async function runAll(): Promise<void> {
    for (const [position, file] of files.entries()) if (!ending.signal.aborted) await run(file, position);
  }
  void runAll();

  return {
    useFiles,
    async again(position) {
      const file = files[position];
      if (file) await run(file, position);
    },
    stop: () => ending.abort(),
  };
}

export async function readJsonFile(file: File): Promise<Result<Conversion>> {
  try {
    return success({ model: readRecord(JSON.parse(await file.text())), warnings: [] });
  } catch {
    return failure("Not a valid JSON");
  }
}
