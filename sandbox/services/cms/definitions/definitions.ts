import { type Collection, HttpError, type Store } from "#sandbox/kernel";
import type { Attribute } from "./attribute.ts";
import type { Namespace, RequiredTrait, TraitDefinition, TypeDefinition } from "./definition.ts";
import { systemTypes } from "./system-types.ts";

/** The types, traits and namespaces of one subscription. */
export class Definitions {
  readonly types: Collection<TypeDefinition>;
  readonly traits: Collection<TraitDefinition>;
  readonly namespaces: Collection<Namespace>;

  constructor(store: Store, contractId: string) {
    this.types = store.collection(`cms/${contractId}/types`);
    this.traits = store.collection(`cms/${contractId}/traits`);
    this.namespaces = store.collection(`cms/${contractId}/namespaces`);
    if (this.types.size) return;
    this.namespaces.put("cms", { name: "cms", display_name: "Content", prefix: "cms" });
    for (const type of systemTypes) this.types.put(type.id, type);
  }

  type(name: string): TypeDefinition {
    const type = this.types.get(name);
    if (!type) throw new HttpError(404, `The type ${name} doesn't exist`, { errorCode: "TYPE_NOT_FOUND" });
    return type;
  }

  trait(name: string): TraitDefinition {
    const trait = this.traits.get(name);
    if (!trait) throw new HttpError(404, `The trait ${name} doesn't exist`, { errorCode: "TRAIT_NOT_FOUND" });
    return trait;
  }

  /** The type and those that it extends, itself first. */
  lineage(name: string): TypeDefinition[] {
    const type = this.type(name);
    return type.parent ? [type, ...this.lineage(type.parent)] : [type];
  }

  /** The names of the type and all that extend it. */
  withSubtypes(name: string): Set<string> {
    const names = new Set([name]);
    let size: number;
    do {
      size = names.size;
      for (const { id, parent } of this.types.values()) if (parent && names.has(parent)) names.add(id);
    } while (names.size > size);
    return names;
  }

  /** Own and inherited attributes, those of the base type first, each with the type that defines it. */
  attributesOf(name: string): { owner: string; attribute: Attribute }[] {
    return this.lineage(name)
      .reverse()
      .flatMap(({ system_name: owner, attributes }) => attributes.map((attribute) => ({ owner, attribute })));
  }

  requiredTraitsOf(name: string): RequiredTrait[] {
    return this.lineage(name)
      .reverse()
      .flatMap(({ required_traits }) => required_traits);
  }
}
