import { type JsonRecord, readRecord } from "#base/json";

/** The members of a listener's `mailInfo`, in stored order, with their labels. */
export const mailLabels = {
  mailtaskheaders: "Headers",
  mailtaskto: "To",
  mailtaskfrom: "From",
  mailtaskcc: "Cc",
  mailtaskbcc: "Bcc",
  mailtasksubject: "Subject",
  mailtasktext: "Text",
  mailtasktextvar: "Text variable",
  mailtaskhtml: "HTML",
  mailtaskhtmlvar: "HTML variable",
  mailtaskcharset: "Character set",
} as const;

export type MailMember = keyof typeof mailLabels;

export const mandatoryMailMembers: readonly MailMember[] = ["mailtaskto", "mailtaskfrom", "mailtasktext"];

/** For an incomplete mail, and for a missing event type. */
export const incompleteListenerMessage = "Fill in the required fields of the listener.";

/** The listener's mail, with an empty text for each missing member. */
export const mailInfoOf = (listener: JsonRecord): JsonRecord => ({
  ...Object.fromEntries(Object.keys(mailLabels).map((member) => [member, ""])),
  ...readRecord(listener.mailInfo),
});
