interface StyleClass {
  className: string;
  block: boolean;
  /** The elements that mean the same as the class; the browser's own shortcuts make them. */
  tags: string[];
  /** The inline style that means the same. */
  property: string;
  value: string;
  /** How other programs write the value, and the browser when it joins lines. */
  written?: RegExp;
}

const alignment = (value: string): StyleClass => ({
  className: `format-align-${value}`,
  block: true,
  tags: [],
  property: "text-align",
  value,
});

const textStyle = (value: string, property: string, written: RegExp, ...tags: string[]): StyleClass => ({
  className: `format-${value}`,
  block: false,
  tags,
  property,
  value,
  written,
});

export const styleClassTable = {
  alignLeft: alignment("left"),
  alignCenter: alignment("center"),
  alignRight: alignment("right"),
  alignJustify: alignment("justify"),
  bold: textStyle("bold", "font-weight", /bold(er)?|[6-9]00/, "b", "strong"),
  italic: textStyle("italic", "font-style", /italic/, "i", "em"),
  underline: textStyle("underline", "text-decoration-line", /underline/, "u"),
  strikethrough: {
    ...textStyle("strikethrough", "text-decoration-line", /line-through/, "s"),
    value: "line-through",
  },
};

export type StyleCommand = keyof typeof styleClassTable;

export const textBlockClass = "format-text-block";

const alignmentClasses = Object.values(styleClassTable).flatMap(({ className, block }) =>
  block ? [className] : [],
);

/** Writes styles as classes. Alignments exclude each other. */
export const StyleClassManager = {
  has(element: HTMLElement, command: StyleCommand): boolean {
    const { className, tags, property, written } = styleClassTable[command];
    if (written?.test(element.style.getPropertyValue(property))) return true;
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
    const { className, block, property, written } = styleClassTable[command];
    element.classList.remove(className, ...(block ? [...alignmentClasses, textBlockClass] : []));
    const value = element.style.getPropertyValue(property);
    if (!written?.test(value)) return;
    const rest = value.replace(written, "").trim();
    element.style.setProperty(property, rest);
    if (!rest && property === "text-decoration-line") element.style.removeProperty("text-decoration");
  },
};

/** Has no class that would make it a plugin's own element. The passing mark of a tracked change doesn't. */
export function hasOnlyFormatClasses(element: Element): boolean {
  return [...element.classList].every((name) => name.startsWith("format-") || name === "tracked-insert");
}

export function isFormatSpan(element: Element): boolean {
  return element.localName === "span" && hasOnlyFormatClasses(element);
}
