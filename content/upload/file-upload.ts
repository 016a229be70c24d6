import { readText } from "#base/json";
import { failure, type Result, success } from "#base/result";
import type { StoredContent } from "#content/publications";
import { splitFile, type TransferPart, withConnectionLimit } from "#content/transfers";
import { appContext } from "#shell/context";
import { expectJson, isUnanswered, request, serviceRequest } from "#shell/net";
import { sendForm, storeContent } from "./storage.ts";

const megabyte = 1024 * 1024;

/** Part size in megabytes: a twentieth of the file, from 5 to 50. Larger parts would make a retry expensive. */
const partSetting = (size: number): number => Math.min(Math.max(5, Math.ceil(size / megabyte / 20)), 50);

/** Milliseconds between checks of a file whose parts the service is still joining. */
const checkInterval = 1_000;

const hasArrived = ({ status, progress }: TransferPart): boolean => progress === 100 && status !== "error";

/**
 * Uploads a file to the storage service, in parts if it is large. After a failure, the next attempt sends only what is
 * missing.
 */
export class FileUpload {
  readonly #file: File;
  readonly #signal: AbortSignal;
  readonly #onChange: () => void;
  readonly #split: { partSize: number; lastPartSize: number };
  #parts: readonly TransferPart[];
  /** The storage's id of a file in parts; "" until it has one. */
  #fileId = "";
  #sending: Promise<void>[] = [];
  #failure = failure("canceled");
  /** No further parts are sent in this attempt. */
  #isInterrupted = false;

  constructor(file: File, signal: AbortSignal, onChange: () => void) {
    const { parts, ...split } = splitFile(file.size, partSetting(file.size));
    const isWhole = appContext().cssVersion === "v2" || split.partSize === 0;
    this.#file = file;
    this.#signal = signal;
    this.#onChange = onChange;
    this.#split = split;
    this.#parts = isWhole
      ? [{ id: 0, start: 0, end: file.size, status: "", progress: 0, data: null }]
      : parts;
  }

  get parts(): readonly TransferPart[] {
    return this.#parts;
  }

  /** Sends all that is missing. */
  async send(): Promise<Result<StoredContent>> {
    this.#isInterrupted = false;
    this.#parts = this.#parts.map((part) =>
      this.#fileId !== "" && hasArrived(part) ? part : { ...part, status: "", progress: 0 },
    );
    this.#onChange();
    if (this.#parts.length === 1) return this.#sendWhole();
    if (this.#fileId === "") {
      const answer = await this.#open();
      if (!answer.ok) return answer;
      this.#fileId = answer.data;
    }
    for (const part of this.#parts) if (!hasArrived(part)) this.#sending.push(this.#sendPart(part));
    // Parts that are sent again meanwhile join the others.
    do {
      await Promise.all(this.#sending.splice(0));
      if (this.#sending.length > 0) continue;
      if (this.#parts.every(hasArrived) || (await this.#isComplete())) return this.#join();
    } while (this.#sending.length > 0);
    return this.#failure;
  }

  /** Resends one failed part while others may still be running. */
  resend({ id }: TransferPart): void {
    const part = this.#parts[id];
    if (part?.status === "error") this.#sending.push(this.#sendPart(part));
  }

  #change(id: number, changes: Partial<TransferPart>): void {
    this.#parts = this.#parts.map((part) => (part.id === id ? { ...part, ...changes } : part));
    this.#onChange();
  }

  #watch(id: number) {
    const onProgress = (progress: number) =>
      progress < 100 && this.#change(id, { status: "uploading", progress });
    return { signal: this.#signal, onProgress };
  }

  async #sendWhole(): Promise<Result<StoredContent>> {
    const answer = await withConnectionLimit(
      () => storeContent(this.#file, this.#file.name, this.#watch(0)),
      this.#signal,
    );
    this.#change(0, { status: answer.ok ? "complete" : "error", progress: 100 });
    return answer;
  }

  #open(): Promise<Result<string>> {
    const data = {
      originalFileName: this.#file.name,
      mimeType: this.#file.type,
      numberOfParts: this.#parts.length,
      partSizeInBytes: this.#split.partSize,
      lastPartSizeInBytes: this.#split.lastPartSize,
    };
    const path = `${appContext().cssUrl}/v3/files`;
    return request(
      serviceRequest("post", path, { data, signal: this.#signal, isAction: true }),
      expectJson(({ id }) => readText(id) || null, 201),
      {
        quiet: true,
      },
    );
  }

  async #sendPart({ id, start, end }: TransferPart): Promise<void> {
    this.#change(id, { status: "", progress: 0 });
    await withConnectionLimit(async () => {
      if (this.#signal.aborted || this.#isInterrupted) return;
      const form = new FormData();
      form.append("file", this.#file.slice(start, end));
      const answer = await sendForm(
        "put",
        `/v3/files/${this.#fileId}/parts/${id}/content`,
        form,
        expectJson(({ uploadState }) => readText(uploadState) || "nostate", 201),
        this.#watch(id),
      );
      if (answer.ok) return this.#change(id, { status: answer.data, progress: 100 });
      this.#failure = answer;
      // The service has dropped the upload, so the next attempt starts over.
      const isDropped = answer.status === 404;
      if (isDropped) this.#fileId = "";
      // Further parts would fail, too.
      if (isDropped || isUnanswered(answer)) this.#isInterrupted = true;
      this.#change(id, { status: "error", progress: 100 });
    }, this.#signal);
  }

  #readState(): Promise<Result<{ id: string; uploadState: string }>> {
    const call = serviceRequest("get", `${appContext().cssUrl}/v3/files/${this.#fileId}`, {
      signal: this.#signal,
    });
    const expected = expectJson(
      ({ id, uploadState }) => (id ? { id: readText(id), uploadState: readText(uploadState) } : null),
      200,
    );
    return request(call, expected, { quiet: true });
  }

  /** A part whose response was lost may have completed the file. The service refuses to take it again. */
  async #isComplete(): Promise<boolean> {
    if (this.#fileId === "" || this.#signal.aborted) return false;
    const state = await this.#readState();
    if (!state.ok || state.data.uploadState !== "complete") return false;
    for (const { id } of this.#parts) this.#change(id, { status: "complete", progress: 100 });
    return true;
  }

  /** Waits until the service has joined the parts. */
  async #join(): Promise<Result<StoredContent>> {
    while (!this.#signal.aborted) {
      const state = await this.#readState();
      if (!state.ok) {
        console.log(`Could not get file with id ${this.#fileId}`);
        return state;
      }
      const { id, uploadState } = state.data;
      if (uploadState === "complete") return success({ blob_id: id, source: "FILE_ID" });
      console.log(`File was not uploaded successfully: ${this.#fileId} has status ${uploadState}`);
      await new Promise((resolve) => setTimeout(resolve, checkInterval));
    }
    return failure("canceled");
  }
}
