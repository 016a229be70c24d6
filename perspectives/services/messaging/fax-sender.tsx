import type { FaxDraft } from "#perspectives/services/clients/messaging";
import { sendFax } from "#perspectives/services/clients/messaging";
import { Choice, type FormFields, StackedRow, useForm } from "#shell/widgets";
import { recipientsField, Sender } from "./sender.tsx";

const blank: FaxDraft = {
  recipients: "",
  text: "",
  attachments: [],
  resolution: "standard",
  page_size: "a4",
  orientation: "portrait",
};

const fields: FormFields<FaxDraft> = {
  recipients: recipientsField("Fax numbers"),
  text: {
    label: "Cover text",
    check: (text, { attachments }) =>
      text === "" && attachments.length === 0 ? "Enter a cover text, or attach a document." : undefined,
  },
  resolution: { label: "Resolution" },
  page_size: { label: "Page size" },
  orientation: { label: "Orientation" },
};

const options = [
  ["resolution", ["Standard", "Fine"]],
  ["page_size", ["A4", "Letter", "Legal"]],
  ["orientation", ["Portrait", "Landscape"]],
] as const;

export default function FaxSender() {
  const form = useForm(blank, fields);
  return (
    <Sender kind="fax" form={form} send={sendFax}>
      {options.map(([name, labels]) => (
        <StackedRow key={name} form={form} name={name}>
          {(field) => (
            <Choice {...field} choices={labels.map((label) => ({ val: label.toLowerCase(), label }))} />
          )}
        </StackedRow>
      ))}
    </Sender>
  );
}
