import { describe, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import type { JsonSchema } from "#forms/definition";
import type { ControlDefinition } from "#forms/protocol";
import type { InputControlElement } from "../core/index.ts";
import { field, type SampleForm } from "../sample/sample-form.ts";
import {
  findSeriousViolations,
  focusedElement,
  inside,
  mountForm,
  settle,
  shownError,
} from "./mount-form.ts";

export interface InputCase {
  type: string;
  schema: JsonSchema;
  definition?: ControlDefinition;
  form?: Partial<SampleForm>;
  value: unknown;
  /** What the control shows, read as a user would: by default the text of its input. */
  read?(control: InputControlElement): unknown;
  shown: unknown;
  /** Keys in the notation of `userEvent.keyboard` that change the value, pressed one entry after the other. */
  keys: string[];
  changed: unknown;
}

/** What every input control does. The property is "answer". */
export function describeInputContract(name: string, input: InputCase): void {
  const read = input.read ?? ((control) => (control.input as HTMLInputElement).value);

  async function mount(definition: ControlDefinition = {}) {
    const form = await mountForm({
      schema: { type: "object", properties: { answer: input.schema, next: { type: "string" } } },
      data: { answer: input.value },
      controls: [
        field("text-box", "next", "Before", { id: "before" }),
        field(input.type, "answer", "Your answer", { ...input.definition, ...definition }),
        field("text-box", "next", "After"),
        // From the last control, the focus would leave the page.
        field("text-box", "next", "Last"),
      ],
      ...input.form,
    });
    return { ...form, answer: form.control("answer") };
  }

  /** Comes by Tab from the control before, presses the keys and leaves. */
  async function edit({ control }: Awaited<ReturnType<typeof mount>>) {
    control("before").focus();
    await userEvent.tab();
    for (const keys of input.keys) {
      await userEvent.keyboard(keys);
      await settle();
    }
    await userEvent.tab();
    await settle();
  }

  describe(`${name} as an input control`, () => {
    test("shows the value, has a name, and sends one change made by keyboard", async () => {
      const form = await mount();
      await expect.poll(() => read(form.answer)).toEqual(input.shown);
      form.answer.focus();
      expect(form.answer.matches(":focus-within")).toBe(true);
      const focused = focusedElement() as Element;
      expect(
        focused.closest("[role=radiogroup], [role=group], [role=listbox]") ?? focused,
      ).toHaveAccessibleName(/Your answer/);
      expect(await findSeriousViolations(form.root)).toEqual([]);

      await edit(form);
      await expect.poll(() => form.sent("change").map(({ value }) => value)).toEqual([input.changed]);
      expect(form.host.getData().answer).toEqual(input.changed);
    });

    test("shows and clears an error", async () => {
      const { answer, command } = await mount();
      await command({
        type: "validate",
        propertyPath: "answer",
        repeatIndex: "",
        errorCollection: ["is wrong"],
      });
      expect(shownError(answer)).toBe("Your answer is wrong");
      await command({ type: "clearErrors", propertyPath: "answer" });
      expect(shownError(answer)).toBe("");
    });

    test.each([
      ["data-read-only", "kzr-readonly"],
      ["data-disabled", "kzr-disabled"],
    ])("%s on the root allows no change until it is taken back", async (attribute, className) => {
      const form = await mount();
      form.root.setAttribute(attribute, "true");
      expect(inside(form.answer, ".kzr-control-container")).toHaveClass(className);
      await edit(form);
      expect(form.sent("change")).toEqual([]);
      expect(read(form.answer)).toEqual(input.shown);

      form.root.setAttribute(attribute, "false");
      await edit(form);
      await expect.poll(() => form.host.getData().answer).toEqual(input.changed);
    });

    test("makes no elements or handlers of its texts", async () => {
      const markup = `"><img data-injected src=x onerror="document.title='ran'">`;
      const texts = { tooltip: markup, placeholder: markup, labelStyle: markup, textStyle: markup };
      const { answer, command } = await mount({ label: { text: markup }, ...texts });
      await command({ type: "validate", propertyPath: "answer", repeatIndex: "", errorCollection: [markup] });
      expect(answer.find("[data-injected], [onerror]")).toBeUndefined();
    });
  });
}
