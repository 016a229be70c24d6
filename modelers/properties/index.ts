import type { PropertyEditor } from "#modelers/frame";
import { conditionExpression } from "./flows/condition-expression.tsx";
import { choiceEditors } from "./simple/choices.tsx";
import { switchEditors } from "./simple/switches.tsx";
import { textEditors } from "./simple/text-fields.tsx";

/** One for each type of property that users can change. */
export const propertyEditors: readonly PropertyEditor[] = [
  ...textEditors,
  ...switchEditors,
  ...choiceEditors,
  conditionExpression,
];
