/*
 * Connects the stored templates to the editor. The command opens the menu, and the content of the
 * template chosen there passes through typedDocument before it replaces the document. The menu
 * exists only once setUp has run.
 */
import templatesIcon from "@phosphor-icons/core/regular/file-dashed.svg?raw";
import type { HotkeyRecord } from "#richtext/core";
import { typedDocument } from "#richtext/html";
import { BasePlugin } from "#richtext/ui";
import { TemplateManager } from "./template-manager.ts";
import styles from "./templates.css?inline";
import { TemplatesMenu } from "./templates-menu.ts";

/** Keeps named documents in local storage. Choosing one replaces the whole document. */
export class TemplatesPlugin extends BasePlugin {
  readonly name = "templates";
  readonly hotkeys: HotkeyRecord[] = [
    { keys: "Ctrl+Alt+M", description: "Insert template", command: "templates", icon: "📄" },
  ];
  readonly manager = new TemplateManager();
  #menu: TemplatesMenu | undefined;

  protected setUp(): void {
    this.addStyles(styles);
    this.#menu = this.own(new TemplatesMenu(this.manager, this.editor));
    this.addCommand("templates", templatesIcon, this.t("Templates"), () => this.showTemplatesMenu());
  }

  showTemplatesMenu(): void {
    // After the signal has aborted, #menu still refers to the old menu, so this check keeps it
    // from being shown again.
    if (!this.signal.aborted)
      this.#menu?.show(({ content }) => this.editor.replaceContent(typedDocument(content)));
  }
}
