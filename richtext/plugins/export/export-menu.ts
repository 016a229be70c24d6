import htmlIcon from "@phosphor-icons/core/regular/file-html.svg?raw";
import markdownIcon from "@phosphor-icons/core/regular/file-md.svg?raw";
import pdfIcon from "@phosphor-icons/core/regular/file-pdf.svg?raw";
import textIcon from "@phosphor-icons/core/regular/file-text.svg?raw";
import { messageOf } from "#base/result";
import type { HtmlEditor } from "#richtext/core";
import { EditorPopup, type PopupItem } from "#richtext/ui";
import type { ExportService } from "./export-service.ts";

/** A popup with a button for each format. */
export class ExportMenu {
  readonly #popup: EditorPopup;
  #content = "";

  constructor(
    private readonly editor: HtmlEditor,
    private readonly exportService: ExportService,
  ) {
    const formatButton = (value: string, icon: string, text: string): PopupItem => ({
      type: "button",
      value,
      icon,
      text,
      onChange: () => this.#export(value),
    });
    this.#popup = new EditorPopup(editor, {
      title: editor.t("Export"),
      className: "example-popup",
      items: [
        formatButton("html", htmlIcon, editor.t("HTML File")),
        formatButton("markdown", markdownIcon, editor.t("Markdown File")),
        formatButton("text", textIcon, editor.t("Plain Text")),
        formatButton("pdf", pdfIcon, editor.t("Print / PDF File")),
      ],
    });
  }

  show(content: string): void {
    this.#content = content;
    this.#popup.show();
  }

  destroy(): void {
    this.#popup.destroy();
    this.#content = "";
  }

  #export(format: string): void {
    try {
      this.exportService.export(this.#content, format);
      this.#popup.hide();
    } catch (error) {
      const reason = messageOf(error);
      this.editor.showErrorNotification(this.editor.t("Failed to export: {{reason}}", { reason }));
    }
  }
}
