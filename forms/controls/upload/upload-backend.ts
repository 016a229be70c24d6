import type { Attachment, UploadState } from "./attachments.ts";

/** What a host gives a form, so that its upload controls can transfer files. */
export interface UploadAdapter {
  /** Resolves when the whole file has arrived, and rejects otherwise. The signal aborts when it is withdrawn. */
  upload(
    file: File,
    transfer: { propertyPath: string; attachmentId: string; signal: AbortSignal },
  ): Promise<void>;
  /** The user has taken a transferred file out of the form. Undo can bring a bound file back. */
  removed?(propertyPath: string, attachmentId: string): void;
}

export type StateChange = Pick<Attachment, "attachmentId" | "uploadState">;

const adapters = new WeakMap<HTMLElement, UploadAdapter>();

/** Serves the uploads of one root element: a form or a dialog. Without an adapter every upload fails. */
export function setUploadAdapter(root: HTMLElement, adapter: UploadAdapter): void {
  adapters.set(root, adapter);
}

/** Runs the transfers of one upload control through the host's adapter, and reports their states. */
export class FileUploadBackendEmulator {
  onAttachmentsStateChange: (changes: StateChange[]) => void = () => {};

  readonly #transfers = new Map<string, AbortController>();
  /** Remembered, since the panel can retry a file while its control is off the page. */
  #root: HTMLElement | undefined;

  constructor(private readonly getRoot: () => HTMLElement | undefined) {}

  get adapter(): UploadAdapter | undefined {
    this.#root = this.getRoot() ?? this.#root;
    return this.#root && adapters.get(this.#root);
  }

  onAttachmentsSelected(propertyPath: string, attachments: readonly Attachment[]): void {
    for (const attachment of attachments) void this.#transfer(propertyPath, attachment);
  }

  /** Aborts the transfers; no further state is reported for them. */
  onAttachmentsRemoved(_propertyPath: string, attachmentIds: readonly string[]): void {
    for (const attachmentId of attachmentIds) {
      this.#transfers.get(attachmentId)?.abort();
      this.#transfers.delete(attachmentId);
    }
  }

  async #transfer(propertyPath: string, { attachmentId, file }: Attachment): Promise<void> {
    const { adapter } = this;
    const report = (uploadState: UploadState) =>
      this.onAttachmentsStateChange([{ attachmentId, uploadState }]);
    if (!adapter || !(file instanceof File)) {
      report("FAILED");
      return;
    }

    const transfer = new AbortController();
    const { signal } = transfer;
    this.#transfers.set(attachmentId, transfer);
    report("UPLOADING");
    let result: UploadState = "SUCCESS";
    try {
      await adapter.upload(file, { propertyPath, attachmentId, signal });
    } catch {
      result = "FAILED";
    }
    if (signal.aborted) return;
    this.#transfers.delete(attachmentId);
    report(result);
  }
}
