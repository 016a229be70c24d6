import { html } from "lit-html";
import { ControlElement } from "../core/index.ts";
import base from "./notification-center.css?inline";

/** A stack of upload progress panels in the top layer. One for the page, and one for each dialog with uploads. */
export class NotificationCenter extends ControlElement {
  static override styles = [{ base }];

  /** Its children are the panels. They come and go by themselves, so the template binds nothing inside it. */
  get notificationCenterContainer(): HTMLElement | undefined {
    return this.find(".kzr-notification-center-container");
  }

  protected override get declaresAllVariables(): boolean {
    return true;
  }

  addNotification(panel: HTMLElement): void {
    this.hidden = false;
    this.popover = "manual";
    this.togglePopover(true);
    this.notificationCenterContainer?.append(panel);
  }

  notificationRemoved(): void {
    this.hidden = this.getAllProgressPanels().length === 0;
  }

  getAllProgressPanels(): HTMLElement[] {
    return [...this.shadowRoot.querySelectorAll<HTMLElement>("qz5mc-file-upload-progress-panel")];
  }

  protected override render(): unknown {
    return html`<div class="kzr-notification-center-container"></div>`;
  }
}
