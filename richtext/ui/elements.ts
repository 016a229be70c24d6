// The factories that all plugins build their controls with. A text is always set as text; only icons are markup.

export interface ToolbarButtonOptions {
  /** SVG markup. */
  icon: string;
  title?: string;
  onClick?: () => void;
  disabled?: boolean;
}

const fieldLook =
  "w-full p-2 border border-gray-300 rounded-md shadow-sm focus:outline-none focus:ring-2 focus:ring-blue-500";

const buttonLooks = {
  primary: "bg-blue-500 text-white hover:bg-blue-600",
  secondary: "bg-gray-300 text-gray-700 hover:bg-gray-400",
  danger: "bg-red-500 text-white hover:bg-red-600",
};

export function createTaggedElement<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  className = "",
  text = "",
): HTMLElementTagNameMap[Tag] {
  const element = document.createElement(tag);
  if (className) element.className = className;
  if (text) element.textContent = text;
  return element;
}

const factoryOf =
  <Tag extends keyof HTMLElementTagNameMap>(tag: Tag) =>
  (className?: string, text?: string) =>
    createTaggedElement(tag, className, text);

export const createDivElement = factoryOf("div");
export const createParagraphElement = factoryOf("p");
export const createSpanElement = factoryOf("span");
export const createBreakElement = factoryOf("br");
export const createRuleElement = factoryOf("hr");
export const createPreElement = factoryOf("pre");
export const createCodeElement = factoryOf("code");

export function createInputElement(
  type = "text",
  placeholder = "",
  value = "",
  onInput?: (value: string) => void,
): HTMLInputElement {
  const input = createTaggedElement("input", `form-input ${fieldLook} focus:border-blue-500 transition-all`);
  Object.assign(input, { type, placeholder, value });
  if (onInput) input.addEventListener("input", () => onInput(input.value));
  return input;
}

export function createSelectElement(
  options: readonly { value: string; label: string }[],
  value = "",
  onChange?: (value: string) => void,
): HTMLSelectElement {
  const select = createTaggedElement("select", `form-select ${fieldLook}`);
  select.append(...options.map((option) => new Option(option.label, option.value)));
  select.value = value;
  if (onChange) select.addEventListener("change", () => onChange(select.value));
  return select;
}

export function createTextareaElement(placeholder = "", value = ""): HTMLTextAreaElement {
  return Object.assign(createTaggedElement("textarea", `form-textarea ${fieldLook}`), { placeholder, value });
}

export function createLabelElement(text: string, forId = ""): HTMLLabelElement {
  const label = createTaggedElement("label", "block text-sm font-medium text-gray-700 mb-1", text);
  if (forId) label.htmlFor = forId;
  return label;
}

/** The address isn't checked: pass one from a user through `sanitizeLinkUrl`. */
export function createLinkElement(
  text: string,
  href = "#",
  target = "_self",
  className = "text-blue-500 hover:text-blue-700 underline",
): HTMLAnchorElement {
  return Object.assign(createTaggedElement("a", className, text), { href, target });
}

/** With `onClick`, pressing the button leaves the focus and the selection where they are. */
export function createButtonElement(
  text: string,
  onClick?: (event: MouseEvent) => void,
  variant: keyof typeof buttonLooks = "primary",
): HTMLButtonElement {
  const look = buttonLooks[variant] ?? buttonLooks.danger;
  const button = createTaggedElement("button", `px-4 py-2 rounded-md text-sm font-medium ${look}`, text);
  button.type = "button";
  if (onClick) {
    button.addEventListener("mousedown", (event) => event.preventDefault());
    button.addEventListener("click", onClick);
  }
  return button;
}

export function createToolbarButton({ icon, title = "", onClick, disabled = false }: ToolbarButtonOptions) {
  const button = createButtonElement("", (event) => {
    event.preventDefault();
    if (!disabled) onClick?.();
  });
  Object.assign(button, { className: "toolbar-button", title, disabled, innerHTML: icon });
  if (title) button.ariaLabel = title;
  return button;
}

/** Lets an element that isn't a `button` be pressed like one, also by keyboard. */
export function actAsButton(element: HTMLElement, onPress: () => void): void {
  Object.assign(element, { role: "button", tabIndex: 0 });
  element.addEventListener("click", onPress);
  element.addEventListener("keydown", (event) => {
    if (event.key !== "Enter" && event.key !== " ") return;
    event.preventDefault();
    onPress();
  });
}

/** Shows, also to assistive technology, whether a toolbar button's state is on. */
export function setButtonActive(button: HTMLElement, isActive: boolean): void {
  button.classList.toggle("active", isActive);
  if (button.ariaPressed !== String(isActive)) button.ariaPressed = String(isActive);
}
