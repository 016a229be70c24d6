/*
 * Gives routes one way to find and store a definition, whether it is a type or a trait. Both
 * stores pass what they put through touched, so callers needn't set the user and time of the
 * change themselves.
 */
import { HttpError } from "#sandbox/kernel";
import type { Definition, TraitDefinition, TypeDefinition } from "../definitions/definition.ts";
import type { Subscription } from "../subscription.ts";

/** Access to the definitions of one kind: types or traits. */
export interface DefinitionStore<D extends Definition> {
  path: string;
  find(subscription: Subscription, name: string): D;
  put(subscription: Subscription, definition: D, userId: string): void;
}

export const typeStore: DefinitionStore<TypeDefinition> = {
  path: "/cms/type-definitions",
  find: ({ definitions }, name) => definitions.type(name),
  put(subscription, type, userId) {
    // This comes before the put, so a refused change leaves the stored type as it was.
    if (type.namespace === "cms") {
      throw new HttpError(409, `${type.id} belongs to the platform and can't be changed`, {
        errorCode: "SYSTEM_TYPE",
      });
    }
    subscription.definitions.types.put(type.id, touched(type, userId));
  },
};

export const traitStore: DefinitionStore<TraitDefinition> = {
  path: "/cms/trait-definitions",
  find: ({ definitions }, name) => definitions.trait(name),
  put: ({ definitions }, trait, userId) => definitions.traits.put(trait.id, touched(trait, userId)),
};

/**
 * The stamps come after the spread and so replace the older ones; the definition passed in isn't
 * modified.
 */
function touched<D extends Definition>(definition: D, userId: string): D {
  return { ...definition, updated_by: userId, update_time: new Date().toISOString() };
}
