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

/** Writes styles as classes. Alignments exclude each other. */
export const StyleClassManager = {
  has(element: Element, command: StyleCommand): boolean {
    const { className, tags } = styleClassTable[command];
    return element.classList.contains(className) || tags.some((tag) => tag === element.localName);
  },

  set(element: Element, command: StyleCommand): void {
    const { className, block } = styleClassTable[command];
    if (block) {
      element.classList.remove(...alignmentClasses);
      element.classList.add(textBlockClass);
    }
    element.classList.add(className);
  },

  remove(element: Element, command: StyleCommand): void {
    const { className, block } = styleClassTable[command];
    element.classList.remove(className, ...(block ? [...alignmentClasses, textBlockClass] : []));
  },
};

/** Has no class that would make it a plugin's own element. */
export function hasOnlyFormatClasses(element: Element): boolean {
  return [...element.classList].every((name) => name.startsWith("format-"));
}

export function isFormatSpan(element: Element): boolean {
  return element.localName === "span" && hasOnlyFormatClasses(element);
}
