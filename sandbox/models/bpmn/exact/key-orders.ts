import { isSame } from "../model/json-value.ts";
import { XmlElement } from "../xml/index.ts";
import { asJson, parseJson } from "./stored-value.ts";

/** The keys of a record, in order. Many shapes share one key order, so a file stores each once. */
export interface KeyOrder {
  readonly keys: readonly string[];
  readonly properties: readonly string[];
}

const tag = "lumetry:form";

/** Collects the key orders while a file is written. */
export class KeyOrders {
  readonly #keyOrders = new Map<string, KeyOrder>();

  /** The name of a key order, derived from the stencil id. */
  nameOf(kind: string, keyOrder: KeyOrder): string {
    for (let count = 1; ; count++) {
      const name = count === 1 ? kind : `${kind}-${count}`;
      const known = this.#keyOrders.get(name);
      if (!known) this.#keyOrders.set(name, keyOrder);
      if (!known || isSame(known, keyOrder)) return name;
    }
  }

  get elements(): XmlElement[] {
    return [...this.#keyOrders].map(([name, keyOrder]) => new XmlElement(tag, { name }, asJson(keyOrder)));
  }
}

export const readKeyOrders = (extension: XmlElement | undefined): Map<string, KeyOrder> =>
  new Map(
    extension?.all(tag).flatMap((element) => {
      const keyOrder = parseJson(element.text) as KeyOrder | undefined;
      return Array.isArray(keyOrder?.keys) && Array.isArray(keyOrder.properties)
        ? [[element.get("name") ?? "", keyOrder]]
        : [];
    }),
  );
