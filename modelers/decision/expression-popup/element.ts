import { createElement, type DetailedHTMLProps, type HTMLAttributes } from "react";
import { createRoot, type Root } from "react-dom/client";
import { readList, readText } from "#base/json";
import { keepBeside, layerHost, type Placement } from "#base/layers";
import { attachRoot } from "#modelers/kit";
import type { ExpressionPopoverConfig } from "../configuration.ts";
import { isJuel } from "../model/value-rules.ts";
import { styleSheet } from "../styles.ts";
import {
  ExpressionEditorComponent,
  type ExpressionForm,
  expressionType,
  fixedValueType,
} from "./expression-form.tsx";

/** The detail of `onClose` after "Apply". */
export interface PopupResult {
  readonly value: ExpressionForm;
}

interface PopupAttributes extends HTMLAttributes<HTMLElement> {
  readonly expression?: string;
  readonly "_input-options"?: string;
  readonly "selected-input"?: string;
  readonly popoverConfig?: ExpressionPopoverConfig | undefined;
}

type Props = DetailedHTMLProps<PopupAttributes, HTMLElement>;

declare module "react" {
  namespace JSX {
    interface IntrinsicElements {
      "expression-popup": Props;
    }
  }
}

const defaultPlacements = ["bottom-left", "top-left", "bottom-right", "top-right"];
const propertyNames = {
  expression: "expression",
  "selected-input": "selectedInput",
  "_input-options": "_inputOptions",
};

const openPopups = new Set<ExpressionPopupElement>();

/**
 * A button that opens a window for a cell's value and its type. Only "Apply", "Cancel" and the button close it.
 * The first two raise `onClose`, with a `PopupResult` or null. An edit that isn't applied yet raises `input`.
 */
export class ExpressionPopupElement extends HTMLElement {
  static readonly observedAttributes = Object.keys(propertyNames);

  /** The choices of "Type", as a list or as its JSON text. */
  _inputOptions: readonly string[] | string = [];
  selectedInput = fixedValueType;
  expression = "";
  expressionTitle = "Click to expand";
  isExpanded = false;
  popoverConfig: ExpressionPopoverConfig | undefined;

  /** What was typed stays for the next opening. */
  #form: ExpressionForm | undefined;
  #window: { readonly host: HTMLElement; readonly view: Root; stopFollowing(): void } | undefined;

  /** Applies what was typed in the open windows of the popups inside `area`. */
  static applyOpen(area: Node): void {
    // The first one closes the windows of all.
    for (const popup of [...openPopups].filter((open) => area.contains(open)))
      if (popup.#form) popup.#finish(popup.#form);
  }

  connectedCallback(): void {
    if (this.firstChild) return;
    const button = Object.assign(document.createElement("button"), {
      type: "button",
      className: "expression-btn qv-icons qv-icon-more_action_default",
      tabIndex: -1,
      title: "Edit as value or expression (Alt+Enter)",
    });
    button.addEventListener("click", () => (this.#window ? this.#close() : this.#open()));
    this.append(button);
  }

  disconnectedCallback(): void {
    this.#close();
  }

  attributeChangedCallback(
    name: keyof typeof propertyNames,
    _previous: string | null,
    value: string | null,
  ): void {
    if (value !== null) Object.assign(this, { [propertyNames[name]]: value });
  }

  #open(): void {
    const { container, placement = [] } = this.popoverConfig ?? {};
    const host = Object.assign(document.createElement("div"), { className: "dm-expression-popup" });
    const root = attachRoot(host);
    root.adoptedStyleSheets = [styleSheet];
    ((container && document.querySelector(container)) || layerHost(this)).append(host);
    const stopFollowing = keepBeside(this, host, readPlacements(placement));
    this.#window = { host, view: createRoot(root), stopFollowing };
    openPopups.add(this);
    this.#render();
  }

  #render(): void {
    const options = this._inputOptions;
    this.#window?.host.classList.toggle("expand-expression", this.isExpanded);
    this.#window?.view.render(
      createElement(ExpressionEditorComponent, {
        initial: this.#form ?? { inputType: this.selectedInput, expressionVal: this.expression },
        types: typeof options === "string" ? readList(JSON.parse(options)).map(readText) : options,
        isExpanded: this.isExpanded,
        expressionTitle: this.expressionTitle,
        onEdit: (form) => {
          this.#form = form;
          this.dispatchEvent(new Event("input", { bubbles: true, composed: true }));
        },
        onResize: () => {
          this.isExpanded = !this.isExpanded;
          this.expressionTitle = this.isExpanded ? "Click to collapse" : "Click to expand";
          this.#render();
        },
        onClose: (form) => this.#finish(form),
      }),
    );
  }

  #finish(form: ExpressionForm | null): void {
    const inputType = form && isJuel(form.expressionVal) ? expressionType : form?.inputType;
    const detail = form && { value: { ...form, inputType } };
    this.dispatchEvent(new CustomEvent("onClose", { detail }));
    for (const popup of detail ? openPopups : [this]) popup.#close();
  }

  #close(): void {
    if (!this.#window) return;
    const { host, view, stopFollowing } = this.#window;
    this.#window = undefined;
    openPopups.delete(this);
    stopFollowing();
    host.remove();
    // React can't unmount a root while it commits the grid's.
    queueMicrotask(() => view.unmount());
  }
}

/** "bottom-left" is below the button with the left edges in line. Unknown names are skipped. */
function readPlacements(names: string | readonly string[] | null): Placement[] {
  const placements = [names ?? []]
    .flat()
    .flatMap((name) => name.split(/\s+/))
    .map((name) => name.replace(/-(left|top)$/, "-start").replace(/-(right|bottom)$/, "-end"))
    .filter((name): name is Placement => /^(top|bottom|left|right)(-start|-end)?$/.test(name));
  return placements.length > 0 ? placements : readPlacements(defaultPlacements);
}
