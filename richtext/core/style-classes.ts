/** `tags` are the elements that mean the same as the class; the browser's own shortcuts make them. */
export const styleClassTable = {
  alignLeft: { className: "format-align-left", block: true, tags: [] },
  alignCenter: { className: "format-align-center", block: true, tags: [] },
  alignRight: { className: "format-align-right", block: true, tags: [] },
  alignJustify: { className: "format-align-justify", block: true, tags: [] },
  bold: { className: "format-bold", block: false, tags: ["b", "strong"] },
  italic: { className: "format-italic", block: false, tags: ["i", "em"] },
  underline: { className: "format-underline", block: false, tags: ["u"] },
  strikethrough: { className: "format-strikethrough", block: false, tags: ["s"] },
} satisfies Record<string, { className: string; block: boolean; tags: string[] }>;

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
