/*
 * Adds a popup list of the host's variables to a text control. An input event makes `#offer` look
 * for an unfinished "${" before the caret; `#show` then filters, renders and places the list, or
 * the list is hidden. Keys and the pointer move the selected index or insert a name, which reaches
 * the control as input and change events, just like typed text. The control holds the field and
 * the open state and does the rendering, while this class holds the variables, the filtered rows
 * and the selection.
 */
import { html, nothing, type TemplateResult } from "lit-html";
import { classNames } from "#base/class-names";
import { findTypedOption } from "#base/typed-option";
import { getPopupClasses, RowWindow } from "../options/index.ts";
import type { TextEntry } from "../text/index.ts";
import { createVSCodeObservable, type Variable } from "./variable-stream.ts";

const triggerSequence = "${";

/** Offers the host's variables in a text field after "${", and writes the chosen one as a reference. */
export class IntellisenseLayer {
  readonly #window = new RowWindow();
  /**
   * The last list from the stream, unfiltered. It is empty before the first answer and after a
   * failure.
   */
  #intellisenseOptions: Variable[] = [];
  /**
   * The selected index points into this list, so `#show` replaces both together.
   */
  #currentFilteredOptions: Variable[] = [];
  #selectedIntellisenseIndex = -1;

  constructor(private readonly control: TextEntry) {}

  get #list(): HTMLElement | undefined {
    return this.control.find(".kzr-select-option-container");
  }

  /** Where the reference before the caret starts, and what is typed of its name; nothing if it is complete. */
  get #openReference(): { start: number; name: string } | undefined {
    const { value = "", selectionStart } = this.control.input ?? {};
    const before = value.slice(0, selectionStart ?? 0);
    // The last "${" before the caret counts. In "${a} and ${b" with the caret at the end, `start`
    // is 9 and `name` is "b"; with the caret after the first brace, `name` is "a}", a finished
    // reference.
    const start = before.lastIndexOf(triggerSequence);
    const name = before.slice(start + triggerSequence.length);
    return start < 0 || name.includes("}") ? undefined : { start, name };
  }

  /** Connects to the variables and the field's events until `signal` aborts. */
  configureIntellisense(signal: AbortSignal): void {
    const { shadowRoot } = this.control;
    // Capturing runs the key handler before listeners on the field itself, so a key that the list
    // uses never gets to them.
    const options = { signal, capture: true };
    const hide = () => this.hideIntellisense();
    // After the control has taken the text over, since rendering writes it back.
    shadowRoot.addEventListener("input", () => this.#offer(), { signal });
    shadowRoot.addEventListener(
      "keydown",
      (event) => this.handleKeyDownIntellisense(event as KeyboardEvent),
      options,
    );
    // A press on a row doesn't lead here: the list prevents the default of `mousedown`, so the
    // field keeps the focus and the list stays open until the click.
    shadowRoot.addEventListener("focusout", hide, { signal });
    document.addEventListener(
      "mousedown",
      (event) => {
        // Seen from the document, the event's target is the host element of the shadow tree, so
        // only the composed path tells whether the list was hit.
        if (this.control.isPopupOpen && !event.composedPath().some((node) => node === this.#list)) hide();
      },
      options,
    );
    try {
      createVSCodeObservable()?.subscribe((variables) => this.#variablesArrived(variables), signal);
    } catch (error) {
      console.error("IntelliSense: Error configuring IntelliSense:", error);
    }
  }

  openDrop(): void {
    if (this.control.isPopupOpen) this.hideIntellisense();
    else this.#show();
  }

  hideIntellisense(): void {
    const { control } = this;
    // `#offer` calls this for each input outside a reference, which should not cost a rendering.
    if (!control.isPopupOpen) return;
    control.isPopupOpen = false;
    control.popupHelper.closePopup();
    control.update();
  }

  handleKeyDownIntellisense(event: KeyboardEvent): void {
    const { key } = event;
    if (!this.control.isPopupOpen) return;
    // The caret moves, and the list was made for its old place.
    if (["ArrowLeft", "ArrowRight", "Home", "End"].includes(key)) this.hideIntellisense();
    if (key === "ArrowDown" || key === "ArrowUp") this.#moveSelection(key === "ArrowDown" ? 1 : -1);
    else if (key === "Enter" || key === "Tab") this.#insert(this.#selectedIntellisenseIndex);
    else if (key === "Escape") this.hideIntellisense();
    else return;
    // Reached just by keys that the list used: Enter adds no line, and Tab doesn't leave the
    // field.
    event.preventDefault();
    event.stopPropagation();
  }

  /** Replaces the reference before the caret, and commits the text as if it had been typed. */
  insertIntellisenseValue(name: string): void {
    const field = this.control.input;
    const start = this.#openReference?.start;
    if (field && start !== undefined) {
      const caret = field.selectionStart ?? 0;
      // Takes in a brace that already follows the caret, or "${u}" would become "${user}}".
      const end = field.value[caret] === "}" ? caret + 1 : caret;
      field.setRangeText(`${triggerSequence}${name}}`, start, end, "end");
      // The events must bubble to reach the listeners on the shadow root. The input event also
      // runs `#offer`, which finds the reference complete and closes the list.
      for (const type of ["input", "change"]) field.dispatchEvent(new Event(type, { bubbles: true }));
    }
    // Still needed when there was no field or no open reference, and so no event.
    this.hideIntellisense();
  }

  /** Gives the field, which the control renders, the attributes of a combo box. */
  updateField(): void {
    const { input, id, isPopupOpen } = this.control;
    if (!input) return;
    Object.assign(input, { role: "combobox", ariaAutoComplete: "list", ariaExpanded: String(isPopupOpen) });
    input.setAttribute("aria-controls", `${id}_listbox`);
    // The focus stays in the field, so the selected row is named by its id, which has to match the
    // ids in `buildOptions`.
    if (isPopupOpen) input.setAttribute("aria-activedescendant", `${id}_${this.#selectedIntellisenseIndex}`);
    else input.removeAttribute("aria-activedescendant");
  }

  /**
   * The container is rendered while closed too, because `#show` needs the element before it can
   * open the list. Its rows exist only while it is open.
   */
  renderList(): TemplateResult {
    const { id, isPopupOpen } = this.control;
    return html`<div
      class=${getPopupClasses(isPopupOpen)}
      id="${id}_listbox"
      role="listbox"
      tabindex="-1"
      aria-label=${this.control.getAriaLabel() || nothing}
      data-use-auto-width
      @mousedown=${(event: Event) => event.preventDefault()}
      @scroll=${() => this.#followScrolling()}
    >${isPopupOpen ? this.buildOptions(this.#currentFilteredOptions) : nothing}</div>`;
  }

  buildOptions(options: Variable[]): unknown {
    const selected = this.#selectedIntellisenseIndex;
    return this.#window.render(
      options.length,
      selected,
      (index) => html`<div
        class=${classNames("kzr-select-option kzr-intellisense-option", options[index]?.class, index === selected && "selected")}
        id="${this.control.id}_${index}"
        role="option"
        tabindex="0"
        data-index=${index}
        aria-selected=${index === selected}
        @mousemove=${() => this.updateIntellisenseSelection(index)}
        @click=${() => this.#insert(index)}
      >${options[index]?.text || "\u00a0"}</div>`,
    );
  }

  updateIntellisenseSelection(index: number): void {
    // The pointer fires many moves over one row, and each would render again.
    if (index === this.#selectedIntellisenseIndex) return;
    this.#selectedIntellisenseIndex = index;
    this.control.update();
  }

  #offer(): void {
    if (this.#openReference) this.#show();
    else this.hideIntellisense();
  }

  #variablesArrived(variables: Variable[]): void {
    // Read before anything is replaced, since the index belongs to the old rows.
    const highlighted = this.#currentFilteredOptions[this.#selectedIntellisenseIndex];
    // Once there are variables, a later list doesn't open the popup by itself, or one closed with
    // Escape would return with the next poll.
    const isFirstList = this.#intellisenseOptions.length === 0;
    this.#intellisenseOptions = variables;
    if (this.control.isPopupOpen) this.#show(highlighted?.text);
    // The user may have typed a reference before the first answer.
    else if (isFirstList && this.control.matches(":focus-within")) this.#offer();
  }

  /** Lists the variables that contain the typed name, the likeliest first. A refresh keeps the highlight on `highlighted`. */
  #show(highlighted?: string): void {
    const { control } = this;
    const list = this.#list;
    // Without an open reference the name is empty, and the filter below lets every variable
    // through.
    const name = this.#openReference?.name ?? "";
    const likeliest = findTypedOption(this.#intellisenseOptions, name, ({ text }) => text);
    if (!list || !control.isEditable || !likeliest) {
      this.hideIntellisense();
      return;
    }
    const others = this.#intellisenseOptions.filter(
      (option) => option !== likeliest && option.text.toLowerCase().includes(name.toLowerCase()),
    );
    const options = [likeliest, ...others];
    // Read before the flag is set, to tell a list that is already open from a new one when it is
    // placed.
    const wasOpen = control.isPopupOpen;
    this.#currentFilteredOptions = options;
    // If the highlighted variable is gone, or none was given, `findIndex` returns -1 and the first
    // row is selected.
    this.#selectedIntellisenseIndex = Math.max(
      0,
      options.findIndex(({ text }) => text === highlighted),
    );
    control.isPopupOpen = true;
    // Renders the new rows first, as the steps below scroll, measure and place the list.
    control.update();
    // A new search starts at the top, while a refresh leaves the user's scroll position alone.
    if (highlighted === undefined) list.scrollTop = 0;
    this.#followScrolling();
    list.style.minWidth = `${control.input?.clientWidth}px`;
    control.popupHelper.positionPopup(list, control.input, { isResize: wasOpen });
    control.removeTooltip();
  }

  #moveSelection(step: number): void {
    const count = this.#currentFilteredOptions.length;
    // Wraps at both ends: with 3 rows, up from 0 gives (0 - 1 + 3) % 3 = 2, and down from 2 gives
    // 0. The count isn't 0 while the list is open, since `#show` needs a likeliest option.
    this.updateIntellisenseSelection((this.#selectedIntellisenseIndex + step + count) % count);
    this.control.find(".selected")?.scrollIntoView({ block: "nearest" });
  }

  /**
   * Logs an error instead of throwing it, so the key handler still goes on to stop the key.
   */
  #insert(index: number): void {
    try {
      this.insertIntellisenseValue(this.#currentFilteredOptions[index]?.text ?? "");
    } catch (error) {
      console.error("IntelliSense: Error inserting selected option:", error);
    }
  }

  #followScrolling(): void {
    const list = this.#list;
    if (list && this.#window.measure(list)) this.control.update();
  }
}
