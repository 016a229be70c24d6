import { nothing } from "lit-html";
import { Directive, directive } from "lit-html/directive.js";
import { memoize, toLanguageTag } from "#base/intl";
import { sanitizeStyleText } from "#base/sanitize";
import type { ControlDefinition } from "#forms/protocol";
import { ComponentMapper } from "./component-mapper.ts";
import { cssLength, declaration } from "./config.ts";
import type { ControlElement } from "./control-element.ts";
import { singleton } from "./shared-state.ts";

type Attributes = Record<string, string | undefined>;

export interface ChildControl {
  definition: ControlDefinition;
  /** By default the tag of the definition's type, or the one that repeats it or adds its icon. */
  tag?: string;
  /** The element stays while the key does. By default the key is the definition, so keep that in a field. */
  key?: unknown;
  /** Members of the child to members of the host, written as `data-qz5`. */
  bindings?: Record<string, string>;
  /** Over the ones that the host passes down. An undefined value removes the attribute. */
  attributes?: Attributes;
  /** Assigned before the element connects, and again on each render. */
  properties?: Record<string, unknown>;
}

/** Keeps one child element in step with what its host renders. */
class ChildControlDirective extends Directive {
  #element: ControlElement | undefined;
  #key: unknown;
  #attributes: Attributes = {};

  render(host: ControlElement, { definition, key = definition, bindings, ...child }: ChildControl) {
    const tag = child.tag ?? getTag(definition);
    if (!tag) return nothing;
    if (this.#element?.localName !== tag || this.#key !== key) {
      this.#element = document.createElement(tag) as ControlElement;
      this.#key = key;
      this.#attributes = {};
      if (!bindings?.config) this.#element.config = definition;
    }
    Object.assign(this.#element, child.properties);
    const attributes: Attributes = {
      "data-qz5": bindings && JSON.stringify(bindings),
      ...host.getInheritedAttributes(),
      "data-type": String(definition.dataType ?? "string"),
      ...child.attributes,
    };
    // Only what the host changed, so that what the child or a script has set stays.
    for (const name in { ...this.#attributes, ...attributes }) {
      const value = attributes[name];
      if (value === this.#attributes[name]) continue;
      if (value === undefined) this.#element.removeAttribute(name);
      else if (name === "style") this.#element.style.cssText = value;
      else this.#element.setAttribute(name, value);
    }
    this.#attributes = attributes;
    return this.#element;
  }
}

function getTag({ type, repeating, withIcon }: ControlDefinition): string | undefined {
  const mapper = new ComponentMapper();
  return (
    mapper.getTagNameForType(type) && mapper.getTagNameForType(type, repeating === true, withIcon === true)
  );
}

const containerTypes = ["tabs", "accordion", "section"];
const editableTypes = new Set([
  ...containerTypes,
  ...["check-box", "upload", "datetime", "text-box", "text-area", "select-box", "type-ahead", "radio-group"],
  ...["multi-select", "simple-list", "user-control", "image-button", "button", "border-picker"],
  ...["toggle-switch", "color-select", "font", "ul-list"],
]);

/** Writes child controls, and knows the first and last editable control of each data source. */
export const ControlsRenderer = singleton(
  class {
    readonly firstEditableControlInDom = new Map<string, { target: ControlElement }>();
    readonly lastEditableControlInDom = new Map<string, { target: ControlElement }>();

    /** A template value: the element of one child control, or nothing for a type that isn't registered. */
    readonly renderControl = directive(ChildControlDirective);

    renderDataGridControl(
      grid: ControlElement,
      cell: ChildControl,
      rowPath: string,
      columnIndex: number | "check",
    ) {
      const place = {
        "data-is-in-grid": "true",
        "data-row-index": rowPath,
        "data-col-index": `${columnIndex}`,
      };
      return this.renderControl(grid, { ...cell, attributes: { ...place, ...cell.attributes } });
    }

    getBackgroundColor({ backgroundColor }: { backgroundColor?: unknown }): string {
      return declaration("background-color", backgroundColor);
    }

    getBorder({ border }: { border?: unknown }): string {
      return sanitizeStyleText(border);
    }

    getBorderRadius({ borderRadius }: { borderRadius?: unknown }, property = "border-radius"): string {
      return declaration(property, cssLength(borderRadius));
    }

    /** Background, corners and border together. */
    getFrameStyle(settings: { backgroundColor?: unknown; border?: unknown; borderRadius?: unknown }): string {
      return this.getBackgroundColor(settings) + this.getBorderRadius(settings) + this.getBorder(settings);
    }

    setFirstLastControl(target: ControlElement): void {
      const { config, dataSource } = target;
      if (!editableTypes.has(config.type) || config.readOnly) return;
      if (!this.firstEditableControlInDom.has(dataSource))
        this.firstEditableControlInDom.set(dataSource, { target });
      if (!containerTypes.includes(config.type)) this.lastEditableControlInDom.set(dataSource, { target });
    }

    clearControlReferences(dataSource: string): void {
      this.firstEditableControlInDom.delete(dataSource);
      this.lastEditableControlInDom.delete(dataSource);
    }

    /** Empty for a code that the formatter refuses. */
    readonly getCurrencySymbol = memoize((code: string, locale: string): string => {
      if (!/^[a-z]{3}$/i.test(code)) return "";
      const format = new Intl.NumberFormat(toLanguageTag(locale), { style: "currency", currency: code });
      return format.formatToParts(0).find((part) => part.type === "currency")?.value ?? "";
    });

    getClassForCurrencySymbol(symbol: string): string {
      return symbol.length > 2 ? "kzr-currency-long" : symbol.length === 2 ? "kzr-currency-medium" : "";
    }
  },
);
