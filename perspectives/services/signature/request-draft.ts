import { fileToBase64 } from "#base/file";
import { readList, readRecord, readText } from "#base/json";
import { failure, type Result, success } from "#base/result";
import type { ContentObject } from "#content/objects";
import { readObjectContent } from "#content/transfers";
import {
  checkSigners,
  type Invitation,
  linkExpireDays,
  newSigner,
  type SignatureDocument,
  uploadDocument,
} from "#perspectives/services/clients/signature";
import type { FormFields } from "#shell/widgets";

/** A signature request as it was entered. */
export interface RequestDraft extends Invitation {
  file: File | null;
  name: string;
  externalId: string;
  expireDays: string;
  fixedExpiry: boolean;
  /** The credentials' callback address, once it has answered a test. */
  callbackUrl: string;
  /** The service's own window asks for the signers. */
  usesPopup: boolean;
}

const blankDraft = (object?: ContentObject): RequestDraft => ({
  file: null,
  name: object?.name ?? "",
  externalId: "",
  expireDays: "",
  fixedExpiry: false,
  callbackUrl: "",
  usesPopup: true,
  signers: [newSigner()],
  subject: "",
  message: "",
});

/**
 * A draft that asks the signers of an earlier request again, without those who only got a copy. It names groups without
 * their members: choose them anew.
 */
export function draftAfter(former: SignatureDocument | undefined, object?: ContentObject): RequestDraft {
  const blank = blankDraft(object);
  const { signers, subject, message } = former?.signaturedetails ?? {};
  const again = readList(signers)
    .map(readRecord)
    .filter(({ notify_only }) => !notify_only)
    .map(({ order, email, full_name, phone, group_name }) => ({
      ...newSigner(Number(order) || 0),
      ...(group_name
        ? { isGroup: true, group_name: readText(group_name) }
        : { email: readText(email), full_name: readText(full_name), phone: readText(phone) }),
    }));
  if (!former || again.length === 0) return blank;
  return {
    ...blank,
    name: former.name,
    usesPopup: false,
    signers: again,
    subject: readText(subject),
    message: readText(message),
  };
}

export const draftFields = (needsFile: boolean): FormFields<RequestDraft> => ({
  file: {
    label: "File",
    required: true,
    check: (file) => (needsFile && !file ? "Choose a file." : undefined),
  },
  name: { label: "Document name" },
  externalId: { label: "External ID" },
  expireDays: { label: "Links expire after" },
  signers: {
    label: "Signers",
    check: (signers, { usesPopup }) => (usesPopup ? undefined : checkSigners(signers)),
  },
  subject: { label: "Subject" },
  message: { label: "Message" },
});

/** Uploads the content of the library's object, else the chosen file. The caller shows a failure. */
export async function uploadDocumentForSignature(
  draft: RequestDraft,
  object?: ContentObject,
): Promise<Result<SignatureDocument>> {
  const file = object ? await readObjectContent(object) : success(draft.file);
  if (!file.ok) return file;
  const content = file.data && (await fileToBase64(file.data));
  if (!content) return failure("The file is empty or can't be read.");
  return uploadDocument(
    {
      content,
      name: draft.name.trim(),
      link_expire_days: linkExpireDays(draft.expireDays, draft.fixedExpiry),
      events_callback_url: draft.callbackUrl,
      external_id: object?.id ?? draft.externalId.trim(),
    },
    { quiet: true },
  );
}
