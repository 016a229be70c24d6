import type { FaxDraft } from "#perspectives/services/clients/messaging";
import { sendFax } from "#perspectives/services/clients/messaging";
import {
  Choice,
  FieldGrid,
  type FormFields,
  LinesInput,
  StackedRow,
  TextInput,
  useForm,
} from "#shell/widgets";
import { Attachments } from "./attachments.tsx";
import { recipientsField, recipientsHelp, Sender } from "./sender.tsx";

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
      <StackedRow form={form} name="recipients" help={recipientsHelp}>
        {(field) => <TextInput {...field} />}
      </StackedRow>
      <StackedRow form={form} name="text">
        {(field) => <LinesInput {...field} minRows={5} />}
      </StackedRow>
      <Attachments value={form.values.attachments} onChange={(value) => form.set("attachments", value)} />
      <FieldGrid columns={3}>
        {options.map(([name, labels]) => (
          <StackedRow key={name} form={form} name={name}>
            {(field) => (
              <Choice {...field} choices={labels.map((label) => ({ val: label.toLowerCase(), label }))} />
            )}
          </StackedRow>
        ))}
      </FieldGrid>
    </Sender>
  );
}
