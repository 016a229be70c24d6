import { field, type SampleForm } from "../sample/sample-form.ts";

/** What the host of a masked property keeps to itself. */
let accountNumber = "DE89370400440532013000";
const hidden = (text: string) => text.replace(/.(?=.{4})/g, "•");

export const textSample: SampleForm = {
  schema: {
    type: "object",
    required: ["name"],
    properties: {
      name: { type: "string" },
      age: { type: "integer", maximum: 130 },
      amount: {
        type: "string",
        qvFormat: { dataType: "currency", currencyCode: "USD", precision: 12, scale: 2 },
      },
      account: { type: "string", qvFormat: { masked: true } },
      notes: { type: "string", maxLength: 120, qvFormat: { presentationType: "textarea" } },
    },
  },
  data: {
    name: "Ada Okafor",
    age: 41,
    amount: "1234.50",
    account: hidden(accountNumber),
    notes: "Water came through the kitchen ceiling.\nThe floor is dry again.",
  },
  invalidData: { name: "", age: 141, amount: "12.345", notes: "Water came through the ceiling. ".repeat(5) },
  mode: "masked",
  hooks: {
    unmaskDataCallback: () => ({ isMasked: false, value: accountNumber }),
    maskDataCallback: () => ({ isMasked: true, value: hidden(accountNumber) }),
    onMaskedFieldChangeCallback(_path, value) {
      accountNumber = String(value);
      return { isMasked: true, value: hidden(accountNumber) };
    },
  },
  controls: [
    field("text-box", "name", "Name", { required: true, tooltip: "As on the policy" }),
    field("text-box", "age", "Age", { dataType: "integer", minValue: 0 }),
    field("text-box", "amount", "Amount", { dataType: "currency", useDefaultPlaceholder: true }),
    field("text-box", "account", "Account number"),
    field("text-area", "notes", "What happened", { gridColumnEnd: 2, placeholder: "Describe the damage" }),
  ],
};
