import { expect } from "vitest";
import { userEvent } from "vitest/browser";
import type { JsonSchema } from "#forms/definition";
import type { ControlDefinition, Option } from "#forms/protocol";
import type { InputControlElement } from "../core/index.ts";
import type { TypeAhead } from "../options/index.ts";
import { field, type SampleForm } from "../sample/sample-form.ts";
import { findSeriousViolations, mountForm } from "./mount-form.ts";

export const fruits = ["Grape", "Apple", "Apricot", "Banana"].map((text) => ({
  text,
  value: text.toLowerCase(),
}));

export const numbered = (length: number) =>
  Array.from({ length }, (_, value) => ({ value, text: `Item ${value}` }));

/** A form whose property "answer" takes its options from the host. */
export function external(answer: JsonSchema, options: Partial<Option>[], target = {}): Partial<SampleForm> {
  const qvExternalReferences = [{ propertyPath: "answer", target }];
  const properties = { answer, next: { type: "string" } };
  return { schema: { type: "object", properties, qvExternalReferences }, options: { answer: options } };
}

/** One control of the property "answer" between two text boxes, entered with Tab. */
export async function mountOptions<Control extends InputControlElement = TypeAhead>(
  type: string,
  schema: JsonSchema,
  value: unknown,
  { definition, ...more }: Partial<SampleForm> & { definition?: ControlDefinition } = {},
) {
  const form = await mountForm({
    schema: { type: "object", properties: { answer: schema, next: { type: "string" } } },
    data: { answer: value },
    controls: [
      field("text-box", "next", "Before", { id: "before" }),
      field(type, "answer", "Answer", definition),
      field("text-box", "next", "After"),
    ],
    ...more,
  });
  const answer = form.control<Control>("answer");
  form.control("before").focus();
  await userEvent.tab();
  return {
    ...form,
    answer,
    changes: () => form.sent("change").map((change) => change.value),
    rows: () =>
      [...answer.shadowRoot.querySelectorAll("[data-index]")].map(
        (row) => row.ariaLabel ?? row.textContent.trim(),
      ),
    async expectAccessible() {
      expect(await findSeriousViolations(form.root)).toEqual([]);
    },
  };
}
