/** Turns the components of a constraint into the FEEL unary test that the validator runs. */
import { readClause } from "./clause.ts";
import { type ConstraintComponent, type FeelConstraint, validateComponents } from "./components.ts";
import { formatPropertyRef } from "./literals.ts";
import { PATTERN_HANDLERS } from "./patterns.ts";
import { buildSequentialExpression } from "./sequential-writer.ts";

export { validateComponents } from "./components.ts";
export { convertToDateTime, formatValue } from "./literals.ts";
export { buildSequentialExpression };

/**
 * `dataType` is that of the constrained property, such as "string", "currency", "date" or "array", in any case.
 * Never throws: an empty or damaged component list gives the empty expression, which refuses nothing.
 */
export function convertQvConstraintToFeel(
  { components }: FeelConstraint,
  dataType = "string",
): { expression: string } {
  if (!validateComponents(components).valid || components.length === 0) return { expression: "" };
  return parseComponents(components, "?", dataType.toLowerCase());
}

function parseComponents(
  components: ConstraintComponent[],
  valueRef: string,
  dataType: string,
): { expression: string } {
  const clause = readClause(components, valueRef, dataType);
  for (const handle of PATTERN_HANDLERS) {
    const expression = clause && handle(clause);
    if (expression) return { expression };
  }
  return buildSequentialExpression(components, formatPropertyRef(valueRef, dataType), dataType);
}
