/*
 * While switched on, gives the element around the caret a class at each input and takes it away
 * after a moment. The set of marked elements links the input handler to its timers: it prevents a
 * second timer for the same element and tells a timer which marks belong to others. The notices
 * are independent of this and only report the switch.
 */
import icon from "@phosphor-icons/core/regular/clock.svg?raw";
import { BasePlugin, createDivElement } from "#richtext/ui";
import styles from "./track-changes.css?inline";

const markClass = "tracked-insert";
const noticeClass = "track-changes-notification";
/** Milliseconds. */
const markTime = 1000;
const noticeTime = 3000;

/** A switch that, while on, briefly marks the element being typed in. It records nothing. */
export class TrackChangesPlugin extends BasePlugin {
  readonly name = "track-changes";
  #enabled = false;
  /** The elements whose time is still running. */
  readonly #marked = new Set<Element>();

  toggle(): void {
    this.#enabled = !this.#enabled;
    this.showInlineNotification(
      this.#enabled ? this.t("Track changes enabled") : this.t("Track changes disabled"),
    );
  }

  showInlineNotification(message: string): void {
    const context = this.editor.getDOMContext();
    // Quick toggling would otherwise stack notices in the same corner. The timer of a removed
    // notice still fires, but removing a detached element does nothing.
    for (const previous of context.querySelectorAll(`.${noticeClass}`)) previous.remove();
    const notice = createDivElement(noticeClass, message);
    Object.assign(notice, { id: `${noticeClass}-${Date.now()}`, role: "status" });
    Object.assign(notice.style, { position: "absolute", top: "10px", right: "10px", zIndex: "1000" });
    context.appendChild(notice);
    setTimeout(() => notice.remove(), noticeTime);
  }

  protected setUp(): void {
    this.addStyles(styles);
    // The data attribute set below is what this looks for, so a toolbar that has the button gets
    // no second one.
    if (!this.editor.getToolbar()?.querySelector("[data-track-changes-button]")) {
      const button = this.addButton({ icon, title: this.t("Track Changes"), onClick: () => this.toggle() });
      button.dataset.trackChangesButton = "true";
    }
    this.listen("input", () => this.#handleInput());
    this.onDestroy(() => {
      this.#enabled = false;
    });
  }

  #handleInput(): void {
    if (!this.#enabled) return;
    const container = this.editor.getContainer();
    const element = this.editor.getRange()?.startContainer.parentElement;
    // An element that is already marked keeps its first timer, so typing on doesn't prolong the
    // mark.
    if (!element || !container.contains(element) || this.#marked.has(element)) return;
    this.#marked.add(element);
    element.classList.add(markClass);
    setTimeout(() => {
      // This has to precede the loop, which spares all elements in the set and would leave this
      // one marked.
      this.#marked.delete(element);
      // Splitting a marked element has copied the mark.
      for (const other of [element, ...container.querySelectorAll(`.${markClass}`)]) {
        if (!this.#marked.has(other)) other.classList.remove(markClass);
      }
    }, markTime);
  }
}
