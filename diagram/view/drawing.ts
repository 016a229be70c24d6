interface Template {
  readonly element: Element;
  /** Elements with an id, by their place in document order. */
  readonly named: readonly { readonly index: number; readonly id: string }[];
  /** Attributes that refer to an id, such as a fill with a gradient. */
  readonly references: readonly {
    readonly index: number;
    readonly attribute: string;
    readonly value: string;
  }[];
}

/** A copy of an element of a stencil's view. */
export interface Drawing<Root extends Element = SVGElement> {
  readonly root: Root;
  /** By the id that they have in the view. */
  readonly named: ReadonlyMap<string, SVGElement>;
}

const templates = new WeakMap<Element, Template>();

/** Copies an element of a view. All ids inside get the prefix, so that no two shapes share one. */
export function draw<Root extends Element = SVGElement>(element: Element, prefix: string): Drawing<Root> {
  const template = templates.get(element) ?? readTemplate(element);
  const root = template.element.cloneNode(true) as Root;
  const named = new Map<string, SVGElement>();
  if (template.named.length > 0 || template.references.length > 0) {
    const all = [root as unknown as SVGElement, ...root.querySelectorAll<SVGElement>("*")];
    for (const { index, id } of template.named) {
      const part = all[index];
      if (!part) continue;
      part.id = prefix + id;
      named.set(id, part);
    }
    for (const { index, attribute, value } of template.references) {
      all[index]?.setAttribute(
        attribute,
        value.replace(reference, (_, id: string) => `url(#${prefix}${id})`),
      );
    }
  }
  return { root, named };
}

const reference = /url\(["']?#(.*?)["']?\)/g;

function readTemplate(source: Element): Template {
  const element = document.importNode(source, true);
  const all = [element, ...element.querySelectorAll("*")];
  const template = {
    element,
    named: all.flatMap(({ id }, index) => (id ? [{ index, id }] : [])),
    references: all.flatMap((part, index) =>
      [...part.attributes]
        .filter(({ value }) => value.includes("url("))
        .map(({ name, value }) => ({ index, attribute: name, value })),
    ),
  };
  templates.set(source, template);
  return template;
}
