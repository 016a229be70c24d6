/** The check of `qvExpressions`: FEEL constraints on a value. */

import { QV_EXPRESSION_KEYS } from "../feel/components.ts";
import { evaluateMessage, type FeelScope, testConstraint } from "../feel/evaluator.ts";
import type { QvExpressions, SchemaConstraint } from "../schema.ts";
import { getMember } from "../values.ts";
import { type Finding, getPropertyValue, type KeywordCheck } from "./data-context.ts";

export const checkExpressions: KeywordCheck<QvExpressions | null> = function (
  keyword,
  value,
  schema,
  dataContext,
) {
  const scope: FeelScope = {
    value,
    dataType: schema.qvFormat?.dataType,
    metadata: this.metadata,
    data: dataContext.rootData,
    parent: dataContext.parentData,
    // Paths are resolved from the place of the checked value, so within a grid an expression reads
    // its own row.
    valueAt: (path) => getPropertyValue(path, dataContext),
  };
  const constraints = Object.entries(keyword?.constraints ?? {});
  // Constraints of another type, without an expression text, or not applicable to the value never
  // count as failed.
  const failed = constraints.filter(
    ([, constraint]) =>
      constraint?.type === "feel" &&
      typeof constraint.expression === "string" &&
      appliesTo(value, constraint) &&
      !testConstraint(constraint.expression, scope),
  );
  // Under OR one constraint that hasn't failed is enough, including one that was passed over: two
  // failures out of three give no finding, three out of three give all of them. Any other operator
  // reports each failure.
  if (keyword?.conjunctiveOperator === "OR" && failed.length < constraints.length) return [];

  // An empty text becomes undefined, so that `getMessage` falls back to the general wording
  // instead of showing nothing.
  const sharedMessage = typeof keyword?.message === "string" ? keyword.message || undefined : undefined;
  let isSharedMessageUsed = false;
  return failed.flatMap(([label, { expression, message }]): Finding[] => {
    const ownMessage = typeof message === "string" ? evaluateMessage(message, scope) : undefined;
    // The shared message speaks for all failed constraints without a message of their own, so it
    // is reported once, with the label and expression of the first of them.
    if (!ownMessage && sharedMessage) {
      if (isSharedMessageUsed) return [];
      isSharedMessageUsed = true;
    }
    return [
      {
        instancePath: dataContext.instancePath,
        message: `must match expression "${expression}"`,
        params: { label, expression, propertyValue: value, customMessage: ownMessage ?? sharedMessage },
      },
    ];
  });
};

/**
 * Of the composed constraints only "is not empty" concerns a field without a value; otherwise an optional field
 * couldn't be emptied again. Handwritten FEEL sees an emptied field as null.
 */
function appliesTo(value: unknown, { components }: SchemaConstraint): boolean {
  // Handwritten constraints, which have no components, run on null but not on undefined, so a
  // property that was never set isn't checked by them.
  if (value !== null && value !== undefined) return true;
  if (!components?.length) return value === null;
  return components.some((component) => getMember(component, "value") === QV_EXPRESSION_KEYS.IS_NOT_EMPTY);
}
