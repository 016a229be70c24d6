/** A property on its way to another form, in the clipboard or a saved template. */
import { ComponentType, type DesignControl, deepCopy, mergeObjects } from "#forms/definition";
import { getControlKind } from "./initial-schemas.ts";
import { getComposedConstraints, type PropertyDefinition } from "./property-definition.ts";
import { type PropertyState, withOwnRowSchema } from "./property-model.ts";

export interface PropertySnapshot {
  state: PropertyState;
  /** Absent for a property that only the form has. */
  model?: PropertyDefinition;
}

/** The state for a form whose model lacks the property, and which therefore takes over what the model said. */
export function toFormProperty({ state, model }: PropertySnapshot, config: DesignControl): PropertyState {
  const { keywords, localizations } = deepCopy(mergeObjects(deepCopy(model ?? state), state));
  return {
    keywords: withOwnRowSchema(keywords),
    localizations,
    reference: state.reference ?? model?.reference,
    controlKind: getControlKind(config),
  };
}

/** `getPath` gives the new path of a property that a constraint reads. A constraint goes when there is none. */
export function withConstraintPaths(
  state: PropertyState,
  getPath: (path: string) => string | undefined,
): PropertyState {
  const copy = deepCopy(state);
  for (const [id, { components }] of Object.entries(getComposedConstraints(copy.keywords)))
    for (const component of components.filter(({ type }) => type === ComponentType.PROPERTY)) {
      const path = getPath(String(component.value));
      if (path) component.value = path;
      else delete copy.keywords.qvExpressions?.constraints?.[id];
    }
  return copy;
}
