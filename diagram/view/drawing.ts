interface Template {
  readonly element: Element;
  /** Elements with an id, by their place in document order. */
  readonly named: readonly { readonly index: number; readonly id: string }[];
  /** Attributes that refer to an id, such as a fill with a gradient or the `href` of a `use`. */
  readonly references: readonly {
    readonly index: number;
    readonly attribute: string;
    readonly value: string;
  }[];
}

/** A copy of an element of a stencil's view. */
export interface Drawing {
  readonly root: SVGElement;
  /** The root and all inside it, in the document order of the view: labels add lines to the drawing later. */
  readonly elements: readonly SVGElement[];
  /** By the id that they have in the view. */
  readonly named: ReadonlyMap<string, SVGElement>;
}

const templates = new WeakMap<Element, Template>();

/** Copies an element of a view. All ids inside get the prefix, so that no two shapes share one. */
export function draw(element: Element, prefix: string): Drawing {
  const template = templates.get(element) ?? readTemplate(element);
  const root = template.element.cloneNode(true) as SVGElement;
  const elements = [root, ...root.querySelectorAll<SVGElement>("*")];
  const named = new Map<string, SVGElement>();
  for (const { index, id } of template.named) {
    const part = elements[index];
    if (!part) continue;
    part.id = prefix + id;
    named.set(id, part);
  }
  for (const { index, attribute, value } of template.references) {
    elements[index]?.setAttribute(attribute, withPrefix(value, prefix));
  }
  return { root, elements, named };
}

const withPrefix = (value: string, prefix: string): string =>
  value.startsWith("#")
    ? `#${prefix}${value.slice(1)}`
    : value.replace(/url\(["']?#(.*?)["']?\)/g, (_, id: string) => `url(#${prefix}${id})`);

/** The `href` of a link leads out of the view. */
const isReference = ({ localName, value, ownerElement }: Attr): boolean =>
  value.includes("url(") ||
  (localName === "href" && value.startsWith("#") && ownerElement?.localName !== "a");

function readTemplate(source: Element): Template {
  const element = document.importNode(source, true);
  confineStyles(element);
  const all = [element, ...element.querySelectorAll("*")];
  const template = {
    element,
    named: all.flatMap(({ id }, index) => (id ? [{ index, id }] : [])),
    references: all.flatMap((part, index) =>
      [...part.attributes].filter(isReference).map(({ name, value }) => ({ index, attribute: name, value })),
    ),
  };
  templates.set(source, template);
  return template;
}

let styledViews = 0;

/** The rules of a `style` element would apply to the whole page: they are narrowed to the copies of their view. */
function confineStyles(root: Element): void {
  const styles = root.querySelectorAll("style");
  if (styles.length === 0) return;
  root.setAttribute("data-view", `${++styledViews}`);
  const scope = `[data-view="${styledViews}"]`;
  for (const style of styles) {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(style.textContent);
    style.textContent = confineRules(sheet.cssRules, scope);
  }
}

/** Other rules than these two kinds define something for the whole page, and are dropped. */
function confineRules(rules: CSSRuleList, scope: string): string {
  const confined = Array.from(rules, (rule) => {
    if (rule instanceof CSSMediaRule)
      return `@media ${rule.conditionText} { ${confineRules(rule.cssRules, scope)} }`;
    if (!(rule instanceof CSSStyleRule)) return "";
    return `:is(${rule.selectorText}):where(${scope}, ${scope} *) { ${rule.style.cssText} }`;
  });
  return confined.join("\n");
}
