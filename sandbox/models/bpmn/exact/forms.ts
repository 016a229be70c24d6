import { isSame } from "../model/json-value.ts";
import { XmlElement } from "../xml/index.ts";
import { asJson, parseJson } from "./stored-value.ts";

/** Which keys a record has, in order. Many shapes share a form, so each stands in a file once. */
export interface Form {
  readonly keys: readonly string[];
  readonly properties: readonly string[];
}

const tag = "lumetry:form";

/** The forms of a file while it is written. */
export class Forms {
  readonly #forms = new Map<string, Form>();

  /** Gives a name, after the kind of shape. */
  nameOf(kind: string, form: Form): string {
    for (let count = 1; ; count++) {
      const name = count === 1 ? kind : `${kind}-${count}`;
      const known = this.#forms.get(name);
      if (!known) this.#forms.set(name, form);
      if (!known || isSame(known, form)) return name;
    }
  }

  get elements(): XmlElement[] {
    return [...this.#forms].map(([name, form]) => new XmlElement(tag, { name }, asJson(form)));
  }
}

export const readForms = (extension: XmlElement | undefined): Map<string, Form> =>
  new Map(
    extension?.all(tag).flatMap((element) => {
      const form = parseJson(element.text) as Form | undefined;
      return Array.isArray(form?.keys) && Array.isArray(form.properties)
        ? [[element.get("name") ?? "", form]]
        : [];
    }),
  );
