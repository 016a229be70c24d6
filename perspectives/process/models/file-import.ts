import { create } from "zustand";
import { readRecord } from "#base/json";
import { failure, type Result, success } from "#base/result";
import type { Conversion, ModelKind } from "./model-kind.ts";
import { storeModel } from "./model-requests.ts";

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

/** Where imported models are deployed. */
export const importTarget = { deploymentSpace: "TENANT", sourceType: null };

/** Stores the models of files, one after the other. */
export function startImport(kind: ModelKind, files: readonly File[], onImported: () => void): FileImport {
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
    const read = await readFile(kind, file, ending.signal);
    if (!read.ok) return change(position, { state: "failed", problem: read.reason });
    // They stay if the model is refused, since they may be the reason.
    change(position, { warnings: read.data.warnings });
    const stored = await storeModel(kind, importTarget, kind.import(read.data.model), ending.signal);
    if (!stored.ok) return change(position, { state: "failed", problem: stored.reason });
    change(position, { state: "done" });
    onImported();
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

/** A file holds a model as JSON, or a document of another tool. */
const readFile = (kind: ModelKind, file: File, signal: AbortSignal): Promise<Result<Conversion>> =>
  file.name.toLowerCase().endsWith(".json") ? readJson(file) : kind.convert(file, signal);

async function readJson(file: File): Promise<Result<Conversion>> {
  try {
    return success({ model: readRecord(JSON.parse(await file.text())), warnings: [] });
  } catch {
    return failure("Not a valid JSON");
  }
}
