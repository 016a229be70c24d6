import type { HtmlEditor } from "./editor.ts";

/** Routes paste and drop. Markup never enters this way: text is inserted as plain text, and files become events. */
export class TransferHandler {
  #isDraggingContent = false;

  constructor(private readonly editor: HtmlEditor) {}

  listen(signal: AbortSignal): void {
    const { editor } = this;
    const container = editor.getContainer();
    const on = <Type extends keyof HTMLElementEventMap>(
      type: Type,
      handle: (e: HTMLElementEventMap[Type]) => void,
    ) => container.addEventListener(type, handle, { signal });
    on("paste", (e) => this.handlePaste(e));
    on("drop", (e) => this.handleDrop(e));
    on("dragstart", (e) => {
      editor.triggerEvent("drag-start", { e });
      this.#isDraggingContent = !e.defaultPrevented;
    });
    on("dragend", (e) => {
      this.#isDraggingContent = false;
      editor.triggerEvent("drag-end", { e });
    });
    on("dragenter", (e) => {
      this.#showDropTarget(e, true);
      editor.triggerEvent("drag-enter", { e });
    });
    on("dragover", (e) => {
      this.#showDropTarget(e, true);
      if (e.dataTransfer) e.dataTransfer.dropEffect = "copy";
      editor.triggerEvent("drag-over", { e });
    });
    on("dragleave", (e) => {
      this.#showDropTarget(e, false);
      editor.triggerEvent("drag-leave", { e });
    });
  }

  handlePaste(e: ClipboardEvent): void {
    e.preventDefault();
    this.#receive(e.clipboardData, e);
  }

  handleDrop(e: DragEvent): void {
    this.#showDropTarget(e, false);
    // A dragged selection would replace itself by its plain text, and lose its formats, links and images.
    if (!this.#isDraggingContent) this.#receive(e.dataTransfer, e);
    this.#isDraggingContent = false;
    this.editor.triggerEvent("drag-drop", { e });
  }

  #showDropTarget(e: DragEvent, isShown: boolean): void {
    e.preventDefault();
    this.editor.getContainer().classList.toggle("drag-overlay", isShown);
  }

  #receive(data: DataTransfer | null, e: ClipboardEvent | DragEvent): void {
    if (!data) return;
    const text = data.getData("text/plain");
    if (data.files.length > 0) void this.#handleFileDrop([...data.files], e);
    else if (text !== "") {
      this.editor.insertTextAtCursor(text);
      this.editor.triggerEvent("text-drop", text);
    }
  }

  /** A file that can't be read ends the series. */
  async #handleFileDrop(files: File[], e: ClipboardEvent | DragEvent): Promise<void> {
    for (const file of files) {
      const content = await readFileContent(file).catch(console.error);
      if (!content) return;
      this.editor.triggerEvent("file-drop", { type: file.type, name: file.name, content, e });
    }
  }
}

/** The text of a text file, a data URL for any other. */
export function readFileContent(file: File): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () =>
      reader.result ? resolve(String(reader.result)) : reject(new Error("Failed to read file"));
    reader.onerror = () => reject(reader.error);
    if (file.type.startsWith("text/")) reader.readAsText(file);
    else reader.readAsDataURL(file);
  });
}
