import { createButtonElement, createDivElement, createTaggedElement } from "./elements.ts";

/** A check box has a boolean, a number or range item a number, and all others a text. */
export type PopupValue = string | number | boolean;

interface ItemFields {
  /** The element's id, and the key for `getValue` and `setValue`. */
  id?: string;
  label?: string;
  className?: string;
  value?: PopupValue;
  placeholder?: string;
  /** Of "list" and "radio": texts, or values with the labels to show. */
  options?: readonly (string | { value: string; label: string })[];
  min?: number;
  max?: number;
  step?: number;
  accept?: string;
  /** Of "button": SVG markup, and the text after it. */
  icon?: string;
  text?: string;
  buttonVariant?: string;
  /** Of "custom". */
  content?: HTMLElement | (() => HTMLElement);
  /** Called on both the input and the change event, so often twice for one action. */
  onChange?(value: PopupValue, event: Event): void;
}

export interface PopupItem extends ItemFields {
  type: keyof typeof builders;
}

export interface ItemContext {
  t(key: string): string;
  /** Ends the items' listeners. */
  signal: AbortSignal;
}

const inputClass = "popup-item-input";
const hexColor = /^#[0-9A-Fa-f]{6}$/;

const builders = {
  input: field("text"),
  checkbox: ({ value }) => Object.assign(field("checkbox")({}), { checked: Boolean(value) }),
  number: field("number"),
  range: (item) => field("range")({ min: 0, max: 100, step: 1, ...item, value: item.value ?? 50 }),
  date: field("date"),
  time: field("time"),
  "datetime-local": field("datetime-local"),
  password: field("password"),
  email: field("email"),
  url: field("url"),
  file: ({ accept }) => field("file")({ accept }),
  textarea: ({ placeholder = "", value = "" }) =>
    Object.assign(createTaggedElement("textarea", inputClass), { placeholder, value }),
  text: ({ value = "" }) => createDivElement(inputClass, String(value)),
  list: createList,
  radio: createRadioGroup,
  color: createColorFields,
  button: createButton,
  progress: ({ value = 0 }) => {
    const progress = nest("popup-progress", "popup-progress-bar");
    for (const bar of progress.querySelectorAll("div")) bar.style.width = `${Number(value)}%`;
    return Object.assign(progress, { role: "progressbar" });
  },
  loader: () => nest("popup-loader", "popup-loader-spinner"),
  divider: () => createDivElement("popup-divider"),
  custom: ({ content }) => {
    if (!content) throw new Error("Custom type requires a content property.");
    return typeof content === "function" ? content() : content;
  },
} satisfies Record<string, (item: ItemFields, context: ItemContext) => HTMLElement>;

export function createItems(items: PopupItem[], context: ItemContext): HTMLElement {
  const container = createDivElement("popup-items-container");
  container.append(...items.map((item) => createItem(item, context)));
  return container;
}

/** The value of an item's element; nothing for one that has none. */
export function readValue(element: Element): PopupValue | undefined {
  const control = controlOf(element);
  if (!control) return undefined;
  if (control.type === "checkbox") return control.checked;
  return control.type === "number" || control.type === "range"
    ? Number.parseFloat(control.value)
    : control.value;
}

/** False for an element that has no value. */
export function writeValue(element: Element, value: PopupValue): boolean {
  const control = controlOf(element);
  if (!control) return false;
  if (control.type === "checkbox") control.checked = Boolean(value);
  else if (control === element) control.value = String(value);
  else if (hexColor.test(String(value))) {
    for (const input of element.querySelectorAll("input")) input.value = String(value).toUpperCase();
  } else console.warn(`Invalid color value for id "${element.id}". Expected a hex color (e.g., "#FF0000").`);
  return true;
}

function controlOf(element: Element): HTMLInputElement | null {
  if (element.matches(".color-picker-container")) return element.querySelector(".custom-color");
  return element.matches("input, textarea, select") ? (element as HTMLInputElement) : null;
}

function createItem(item: PopupItem, context: ItemContext): HTMLElement {
  const { type, id, label, className = "", onChange } = item;
  if (!Object.hasOwn(builders, type)) throw new Error(`Unsupported item type: ${type}`);
  const element = builders[type](item, context);
  if (id) element.id = id;
  if (type !== "custom") element.className = `${element.className} ${className}`.trim();
  if (onChange && !["button", "progress", "loader"].includes(type)) {
    const report = (event: Event) => onChange(readValue(event.target as Element) ?? "", event);
    for (const name of ["input", "change"])
      element.addEventListener(name, report, { signal: context.signal });
  }
  const wrapper = createDivElement(`popup-item ${className}`.trim());
  if (label) wrapper.append(createLabel("popup-item-label", label, element));
  wrapper.append(element);
  return wrapper;
}

/** Not linked by id, since several editors in one page have items with the same ids. */
function createLabel(className: string, text: string, control: HTMLElement): HTMLElement {
  const label = createTaggedElement("label", className, text);
  if (control.matches("input, textarea, select, [role]")) control.ariaLabel = text;
  label.addEventListener("click", () => {
    control.focus();
    if (control.matches("[type=checkbox], [type=radio]")) control.click();
  });
  return label;
}

function field(type: string): (item: ItemFields) => HTMLInputElement {
  return ({ placeholder, min, max, step, accept, value = "" }) => {
    const input = createTaggedElement("input", inputClass);
    for (const [name, given] of Object.entries({ type, placeholder, min, max, step, accept })) {
      if (given !== undefined) input.setAttribute(name, String(given));
    }
    if (value !== "") input.value = String(value);
    return input;
  };
}

function choicesOf({ options = [], value: chosen }: ItemFields) {
  return options
    .map((option) => (typeof option === "string" ? { value: option, label: option } : option))
    .map((option) => ({ ...option, isChosen: option.value === String(chosen) }));
}

function createList(item: ItemFields): HTMLElement {
  const select = createTaggedElement("select", inputClass);
  select.append(
    ...choicesOf(item).map(({ label, value, isChosen }) => new Option(label, value, isChosen, isChosen)),
  );
  return select;
}

function createRadioGroup(item: ItemFields): HTMLElement {
  const group = createDivElement(inputClass);
  group.role = "radiogroup";
  for (const { label, value, isChosen } of choicesOf(item)) {
    const radio = createTaggedElement("input", "popup-radio-input");
    Object.assign(radio, { type: "radio", name: item.id ?? "", value, checked: isChosen });
    const row = createDivElement("popup-radio-container");
    row.append(radio, createLabel("popup-radio-label", label, radio));
    group.append(row);
  }
  return group;
}

function createColorFields(item: ItemFields, { t, signal }: ItemContext): HTMLElement {
  const title = t("Custom Color");
  const shared = { ariaLabel: title, value: String(item.value || "#000000") };
  const picker = Object.assign(createTaggedElement("input", "custom-color"), { type: "color", ...shared });
  const hex = createTaggedElement("input", "color-input");
  Object.assign(hex, { type: "text", placeholder: "#000000", pattern: hexColor.source, ...shared });
  const copyToText = () => {
    hex.value = picker.value.toUpperCase();
  };
  const copyToPicker = () => {
    if (hexColor.test(hex.value)) picker.value = hex.value;
  };
  picker.addEventListener("input", copyToText, { signal });
  hex.addEventListener("input", copyToPicker, { signal });
  const row = createDivElement("flex items-center gap-2");
  row.append(picker, hex);
  const container = createDivElement("color-picker-container");
  container.append(createTaggedElement("h3", "text-sm font-medium text-gray-700 mb-2", title), row);
  return container;
}

function createButton(item: ItemFields, { signal }: ItemContext): HTMLElement {
  const { icon = "", text = "Button", buttonVariant = "primary", value = "" } = item;
  const button = createButtonElement("", (event) => {
    if (!signal.aborted) item.onChange?.(value, event);
  });
  button.className = `popup-button ${buttonVariant}`;
  button.innerHTML = icon;
  button.append(text);
  return button;
}

function nest(outerClass: string, innerClass: string): HTMLElement {
  const outer = createDivElement(outerClass);
  outer.append(createDivElement(innerClass));
  return outer;
}
