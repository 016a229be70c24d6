import exportIcon from "@phosphor-icons/core/regular/export.svg?raw";
import type { HotkeyRecord } from "#richtext/core";
import { adoptedStylesOf } from "#richtext/styles";
import { BasePlugin } from "#richtext/ui";
import styles from "./export.css?inline";
import { ExportMenu } from "./export-menu.ts";
import { ExportService } from "./export-service.ts";
import pageStyles from "./exported-page.css?inline";

/** Saves the document as HTML, Markdown or text, or prints it. */
export class ExportPlugin extends BasePlugin {
  readonly name = "export";
  readonly hotkeys: HotkeyRecord[] = [
    { keys: "Ctrl+Alt+E", description: "Export document", command: "export", icon: "📤" },
  ];
  /** The addresses that exported pages link. Unless a host sets them, a page carries the editor's own styles. */
  stylesheets: readonly string[] | undefined;
  #menu: ExportMenu | undefined;

  protected setUp(): void {
    this.addStyles(styles);
    const service = new ExportService(() => this.stylesheets ?? [this.#ownStylesheet()]);
    this.#menu = this.own(new ExportMenu(this.editor, service));
    this.addCommand("export", exportIcon, this.t("Export"), () => this.showExportMenu());
  }

  showExportMenu(): void {
    if (!this.signal.aborted) this.#menu?.show(this.editor.getHtml());
  }

  /** The rules of the editor and its plugins as a data address, with the body in the content area's place. */
  #ownStylesheet(): string {
    const css = adoptedStylesOf(this.editor.getDOMContext().getRoot())
      .join("\n")
      .replace(/\[data-richtext\]|\.html-editor(?![\w-])/g, ":is(body, $&)");
    return `data:text/css;charset=utf-8,${encodeURIComponent(css + pageStyles)}`;
  }
}
