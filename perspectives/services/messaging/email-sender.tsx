import type { EmailDraft } from "#perspectives/services/clients/messaging";
import { sendEmail } from "#perspectives/services/clients/messaging";
import { Choice, type FormFields, StackedRow, TextInput, useForm } from "#shell/widgets";
import { recipientsField, Sender } from "./sender.tsx";

const blank: EmailDraft = {
  recipients: "",
  subject: "",
  bodyMode: "text",
  text: "",
  attachments: [],
  from_display_name: "",
  forward_reply: "",
  pull_password: "",
  html_open_tracking: "",
  expiration_days: "",
};

const fields: FormFields<EmailDraft> = {
  recipients: recipientsField("To"),
  subject: { label: "Subject" },
  text: { label: "Message" },
  bodyMode: { label: "Format" },
  from_display_name: { label: "Sender's name" },
  forward_reply: { label: "Forward replies to" },
  html_open_tracking: { label: "Track opening" },
  pull_password: { label: "Password for retrieval" },
  expiration_days: { label: "Expires after" },
};

const bodyModes = [
  { val: "text", label: "Plain text" },
  { val: "html", label: "HTML" },
];

const trackingPlaces = [
  { val: "", label: "No" },
  { val: "top", label: "At the top" },
  { val: "bottom", label: "At the bottom" },
];

export default function EmailSender() {
  const form = useForm(blank, fields);
  return (
    <Sender
      kind="email"
      form={form}
      send={sendEmail}
      subject={
        <StackedRow form={form} name="subject">
          {(field) => <TextInput {...field} />}
        </StackedRow>
      }
    >
      <StackedRow form={form} name="bodyMode">
        {(field) => <Choice {...field} choices={bodyModes} />}
      </StackedRow>
      <StackedRow form={form} name="from_display_name">
        {(field) => <TextInput {...field} />}
      </StackedRow>
      <StackedRow form={form} name="forward_reply">
        {(field) => <TextInput {...field} />}
      </StackedRow>
      <StackedRow form={form} name="html_open_tracking">
        {(field) => <Choice {...field} choices={trackingPlaces} />}
      </StackedRow>
      <StackedRow form={form} name="pull_password">
        {(field) => <TextInput {...field} type="password" />}
      </StackedRow>
      <StackedRow form={form} name="expiration_days">
        {(field) => <TextInput {...field} unit="days" />}
      </StackedRow>
    </Sender>
  );
}
