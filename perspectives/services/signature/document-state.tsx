import { IconButton, Tooltip } from "@mui/material";
import { ChatTextIcon, DownloadSimpleIcon } from "@phosphor-icons/react";
import { type ReactNode, useState } from "react";
import { formatDateTimes } from "#base/date";
import { fileExtension } from "#base/file";
import { type JsonRecord, readList, readRecord, readText } from "#base/json";
import { sendSms } from "#perspectives/services/clients/messaging";
import {
  describeField,
  downloadSignedFile,
  isAwaited,
  isSigned,
  loadSignatureRequest,
  type SignatureDocument,
  signatureStatusLabel,
} from "#perspectives/services/clients/signature";
import {
  BusyButton,
  FormDialog,
  LinesInput,
  LoadStatus,
  NameValueRows,
  requiredText,
  StackedRow,
  Tag,
  type TagTone,
  TextInput,
  useBusyKeys,
  useForm,
  useLoad,
} from "#shell/widgets";

const tones: Record<string, TagTone> = {
  si: "done",
  sd: "done",
  se: "here",
  vi: "here",
  de: "failed",
  fa: "failed",
  ec: "failed",
  ca: "warn",
  xp: "warn",
};

export const StatusTag = ({ status }: { status: string }) =>
  status && <Tag tone={tones[status]}>{signatureStatusLabel(status)}</Tag>;

interface DocumentProps {
  document: SignatureDocument;
}

/** What the service says of a document, with its files and its signers. `children` are further buttons. */
export function DocumentState({ document, children }: DocumentProps & { children: ReactNode }) {
  const busy = useBusyKeys();
  const { id, name, status, created, fromEmail, pdf, logPdf } = document;
  const stem = name.replace(fileExtension, "");
  const download = (label: string, url: string, fileName: string) =>
    url && (
      <BusyButton
        startIcon={<DownloadSimpleIcon />}
        busy={busy.has(label)}
        onClick={() => busy.during(label, () => downloadSignedFile(url, fileName))}
      >
        {label}
      </BusyButton>
    );
  return (
    <>
      <div>
        <NameValueRows
          rows={[
            ["Document", name],
            ["Status", <StatusTag key="status" status={status} />],
            ["Uploaded", created && formatDateTimes(created, false)],
            ["Sent by", fromEmail],
            ["UUID", id],
          ]}
        />
      </div>
      <div className="buttons">
        {isSigned(document)
          ? download("Signed file", pdf, `${stem} (signed).pdf`)
          : download("File", pdf, `${stem}.pdf`)}
        {download("Signing log", logPdf, `${stem} (signing log).pdf`)}
        {children}
      </div>
      {document.signature_request && <RequestDetails document={document} />}
    </>
  );
}

function RequestDetails({ document }: DocumentProps) {
  const details = useLoad(document.id, (signal) => loadSignatureRequest(document, signal), document);
  const [smsPhone, setSmsPhone] = useState<string | null>(null);
  return (
    <>
      <h2>Signers</h2>
      <LoadStatus load={details} name="signers" skeleton />
      {details.data?.status === "notFound" && <p className="hint">The service doesn't have this request.</p>}
      {readList(details.data?.signers)
        .map(readRecord)
        .map((signer, index) => {
          const { full_name, email, group_name, phone, inputs, signed, notify_only } = signer;
          const [label, tone] = signerState(signer);
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: a request's signers never change places.
            <div key={index}>
              <div className="buttons" style={{ flexWrap: "nowrap" }}>
                {[...new Set([group_name, full_name, email].map(readText))].filter(Boolean).join(", ")}
                <Tag tone={tone}>{label}</Tag>
                {isAwaited(document) && !signed && !notify_only && (
                  <Tooltip title="Send SMS">
                    <IconButton aria-label="Send SMS" onClick={() => setSmsPhone(readText(phone))}>
                      <ChatTextIcon size={16} />
                    </IconButton>
                  </Tooltip>
                )}
              </div>
              <p className="hint" style={{ whiteSpace: "pre-line" }}>
                {readList(inputs).map(readRecord).map(describeField).join("\n")}
              </p>
            </div>
          );
        })}
      {smsPhone !== null && (
        <SmsDialog
          phone={smsPhone}
          text={`Please sign ${document.name}. The link is in your e-mail.`}
          onClose={() => setSmsPhone(null)}
        />
      )}
    </>
  );
}

function signerState({
  declined,
  signed,
  approve_only,
  notify_only,
  viewed,
  emailed,
}: JsonRecord): [string, TagTone] {
  if (declined) return ["Declined", "failed"];
  if (signed) return [approve_only ? "Approved" : "Signed", "done"];
  if (notify_only) return ["Gets a copy", "neutral"];
  if (viewed) return ["Viewed", "here"];
  return emailed ? ["Invited", "here"] : ["Waiting", "neutral"];
}

function SmsDialog({ onClose, ...initial }: { phone: string; text: string; onClose(): void }) {
  const form = useForm(initial, { phone: requiredText("Phone number"), text: requiredText("Text") });
  return (
    <FormDialog
      form={form}
      title="Send SMS"
      verb="Send"
      width="small"
      onSave={async ({ phone, text }, dialog) => {
        // Chats and contacts copy invisible signs along with a number.
        const number = phone.replace(/\p{Cf}/gu, "").trim();
        return dialog.closeIf((await sendSms(number, text)).ok);
      }}
      onClose={onClose}
    >
      <StackedRow form={form} name="phone">
        {(field) => <TextInput {...field} autoFocus />}
      </StackedRow>
      <StackedRow form={form} name="text">
        {(field) => <LinesInput {...field} minRows={3} />}
      </StackedRow>
    </FormDialog>
  );
}
