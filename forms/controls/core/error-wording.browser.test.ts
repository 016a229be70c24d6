/*
 * Mounts one form with a text box per case, validates it and compares what the controls show with
 * the expected German, then switches the locale and expects Czech without validating again. A
 * case's index ties its schema, value, control name and label together, which is why p0, p1 and so
 * on are built the same way in each place.
 */
import { expect, test } from "vitest";
import type { JsonSchema } from "#forms/definition";
import { field } from "../sample/sample-form.ts";
import { mountForm, shownError } from "../testing/mount-form.ts";

/**
 * The texts leave out the label. In Czech the limits 1, 3 and 5 reach the three plural forms:
 * "znak", "znaky" and "číslic".
 */
const cases: [JsonSchema, unknown, german: string, czech: string][] = [
  [{ type: "string" }, null, "ist erforderlich", "je povinný údaj"],
  [{ type: "string", qvMinLength: 1 }, "", "ist erforderlich", "je povinný údaj"],
  [
    { type: "string", qvMinLength: 3 },
    "a",
    "muss mindestens 3 Zeichen lang sein",
    "musí mít alespoň 3 znaky",
  ],
  [{ type: "string", qvMaxLength: 1 }, "ab", "darf höchstens 1 Zeichen lang sein", "smí mít nejvýše 1 znak"],
  [
    { type: "number", qvMinimum: 2.5 },
    1,
    "muss größer oder gleich 2,5 sein",
    "musí být větší nebo rovno 2,5",
  ],
  [
    { type: "string", qvFormat: { dataType: "decimal", scale: 1 } },
    "1.25",
    "darf höchstens 1 Nachkommastelle haben",
    "smí mít nejvýše 1 desetinné místo",
  ],
  [
    { type: "string", qvFormat: { dataType: "bigint", minDigits: 5 } },
    "x",
    "muss eine ganze Zahl sein\r\nmuss mindestens 5 Ziffern haben",
    "musí být celé číslo\r\nmusí mít alespoň 5 číslic",
  ],
  [{ oneOf: [{ const: "a" }, { pattern: "b" }] }, "c", "ist ungültig", "není platný údaj"],
  [{ type: "boolean", const: true }, false, "muss angekreuzt sein", "musí být zaškrtnuto"],
  [
    {
      type: "string",
      qvExpressions: {
        message: "Bitte <b>prüfen</b>",
        constraints: { a: { type: "feel", expression: '"b"' } },
      },
    },
    "a",
    "Bitte prüfen",
    "Bitte prüfen",
  ],
];

test("errors are worded in the form's language, also after that has changed; an author's message stays", async () => {
  const names = cases.map((_, index) => `p${index}`);
  const { root, host, control } = await mountForm(
    {
      schema: {
        required: names,
        properties: Object.fromEntries(cases.map(([schema], index) => [`p${index}`, schema])),
      },
      data: Object.fromEntries(cases.map(([, value], index) => [`p${index}`, value])),
      controls: names.map((name) => field("text-box", name, name)),
    },
    { locale: "de" },
  );
  const messages = () => names.map((name) => shownError(control(name)));
  const errors = await host.validate();
  // The returned errors keep the validator's English text; only what the controls show is worded.
  expect(errors[0]?.errorCollection).toEqual(["is required"]);
  expect(messages()).toEqual(cases.map(([, , german], index) => `p${index} ${german}`));
  root.dataset.locale = "cs";
  // The rewording may come after the attribute is set, so the first message is polled before all
  // are compared.
  await expect.poll(() => messages()[0]).toContain("povinný");
  expect(messages()).toEqual(cases.map(([, , , czech], index) => `p${index} ${czech}`));
});
