import { readAsDataUrl } from "#base/file";
import { MimeFileType, type PageNode } from "#capture/library";
import type { ImageEdit } from "../editing/image-edits.ts";

/** Browsers show none of these in an image element. */
const otherTypes: string[] = [MimeFileType.Pdf, MimeFileType.Json, MimeFileType.Tiff, MimeFileType.Jp2];

/** A page as the viewer shows it: its file, with the edits that aren't saved yet. */
export class DisplayPage {
  #changes: ImageEdit[] = [];
  #undone: ImageEdit[] = [];
  #edited: { picture: Blob; url: string } | undefined;

  constructor(readonly page: PageNode) {}

  get fileType(): "image" | "other" {
    const type = this.page.file?.type || MimeFileType.Jpg;
    return type.startsWith("image/") && !otherTypes.includes(type) ? "image" : "other";
  }

  /** Empty when the page can't be shown. */
  get url(): string {
    return this.#edited?.url ?? (this.fileType === "image" ? (this.page.file?.url ?? "") : "");
  }

  get moreUndoChanges(): boolean {
    return this.#changes.length > 0;
  }

  get moreRedoChanges(): boolean {
    return this.#undone.length > 0;
  }

  /** Applies an edit, "undo" or "redo". `replace` puts it in place of the last one. After a failure nothing has changed. */
  async addChange(name: string, value?: ImageEdit["value"], replace = false): Promise<void> {
    if (!this.url) return;
    const [changes, undone] = [[...this.#changes], [...this.#undone]];
    if (name === "undo") undone.push(...changes.splice(-1));
    else if (name === "redo") changes.push(...undone.splice(-1));
    else {
      if (replace && changes.at(-1)?.name === name) changes.pop();
      changes.push({ name, value });
      undone.length = 0;
    }
    const { renderEdits } = await import("../editing/image-edits.ts");
    const picture = changes.length ? await renderEdits(this.page.file?.url ?? "", changes) : undefined;
    this.reset();
    [this.#changes, this.#undone] = [changes, undone];
    this.#edited = picture && { picture, url: URL.createObjectURL(picture) };
  }

  /** The edited picture becomes the page's file and thumbnail, as a data URL. */
  async saveChanges(): Promise<void> {
    const { page } = this;
    if (!this.#edited || !page.file) return;
    page.thumbnailUrl = await readAsDataUrl(this.#edited.picture);
    Object.assign(page.file, { url: page.thumbnailUrl, type: MimeFileType.Png });
    this.reset();
  }

  /** Drops the edits. */
  reset(): void {
    if (this.#edited) URL.revokeObjectURL(this.#edited.url);
    [this.#changes, this.#undone, this.#edited] = [[], [], undefined];
  }
}
