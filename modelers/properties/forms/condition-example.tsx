import { useState } from "react";
import { copyText, IconButton } from "#modelers/kit";
import type { FormCondition } from "./form-data.ts";

interface ConditionExampleProps {
  readonly condition: FormCondition;
  /** Which gateway has the entries by then. */
  readonly gateway: string;
}

/** Shows how a flow's condition reads a field of a form. */
export function ConditionExample({ condition, gateway }: ConditionExampleProps) {
  const { formName, field, expression } = condition;
  const [copied, setCopied] = useState("");
  return (
    <div className="field-note condition-example">
      <span>
        {gateway} can decide by a field of {formName}, such as {field}: <code>{expression}</code>
      </span>
      <IconButton
        label={copied === expression ? "Copied" : "Copy the condition"}
        icon="action_copy"
        onClick={() => copyText(expression) && setCopied(expression)}
      />
    </div>
  );
}
