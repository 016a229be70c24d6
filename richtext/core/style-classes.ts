interface StyleClass {
  className: string;
  block: boolean;
  /** The elements that mean the same as the class; the browser's own shortcuts make them. */
  tags: string[];
  /** The inline style that means the same. */
  property: string;
  value: string;
}

const alignment = (value: string): StyleClass => ({
  className: `format-align-${value}`,
  block: true,
  tags: [],
  property: "text-align",
  value,
});

const textStyle = (value: string, property: string, ...tags: string[]): StyleClass => ({
  className: `format-${value}`,
  block: false,
  tags,
  property,
  value,
});

export const styleClassTable = {
  alignLeft: alignment("left"),
  alignCenter: alignment("center"),
  alignRight: alignment("right"),
  alignJustify: alignment("justify"),
  bold: textStyle("bold", "font-weight", "b", "strong"),
  italic: textStyle("italic", "font-style", "i", "em"),
  underline: textStyle("underline", "text-decoration", "u"),
  strikethrough: { ...textStyle("strikethrough", "text-decoration", "s"), value: "line-through" },
};

export type StyleCommand = keyof typeof styleClassTable;

export const textBlockClass = "format-text-block";

const alignmentClasses = Object.values(styleClassTable).flatMap(({ className, block }) =>
  block ? [className] : [],
);

/** The inline styles that mean the same as a class. Other programs write them, and the browser when it joins lines. */
const inlineStyles: Partial<Record<StyleCommand, { property: string; value: RegExp }>> = {
  bold: { property: "font-weight", value: /bold(er)?|[6-9]00/ },
  italic: { property: "font-style", value: /italic/ },
  underline: { property: "text-decoration-line", value: /underline/ },
  strikethrough: { property: "text-decoration-line", value: /line-through/ },
};

/** Writes styles as classes. Alignments exclude each other. */
export const StyleClassManager = {
  has(element: HTMLElement, command: StyleCommand): boolean {
    const { className, tags } = styleClassTable[command];
    const inline = inlineStyles[command];
    if (inline?.value.test(element.style.getPropertyValue(inline.property))) return true;
    return element.classList.contains(className) || tags.some((tag) => tag === element.localName);
  },

  set(element: HTMLElement, command: StyleCommand): void {
    const { className, block } = styleClassTable[command];
    if (block) {
      element.classList.remove(...alignmentClasses);
      element.classList.add(textBlockClass);
      // It would win over the class.
      element.style.removeProperty("text-align");
    }
    element.classList.add(className);
  },

  remove(element: HTMLElement, command: StyleCommand): void {
    const { className, block } = styleClassTable[command];
    element.classList.remove(className, ...(block ? [...alignmentClasses, textBlockClass] : []));
    const inline = inlineStyles[command];
    if (!inline) return;
    const value = element.style.getPropertyValue(inline.property);
    if (!inline.value.test(value)) return;
    const rest = value.replace(inline.value, "").trim();
    element.style.setProperty(inline.property, rest);
    if (!rest && inline.property === "text-decoration-line") element.style.removeProperty("text-decoration");
  },
};

/** Has no class that would make it a plugin's own element. The passing mark of a tracked change doesn't. */
export function hasOnlyFormatClasses(element: Element): boolean {
  return [...element.classList].every((name) => name.startsWith("format-") || name === "tracked-insert");
}

export function isFormatSpan(element: Element): boolean {
  return element.localName === "span" && hasOnlyFormatClasses(element);
}
