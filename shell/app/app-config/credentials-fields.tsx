/*
 * Shows and edits the credentials of a service, which its parent holds as encrypted text. The
 * stored text is decrypted for display, and each keystroke merges one field into the decrypted
 * details, encrypts the result and hands it to onChange. The component keeps no copy of its own,
 * so a field shows new input only once the parent passes the new text back as stored. The same
 * pass phrase from the app context serves both directions, and without one there are no fields at
 * all.
 */
import { styled } from "@mui/material";
import { useMemo } from "react";
import { isSameJson } from "#base/json";
import { useAppContext } from "#shell/context";
import { decryptCredentials, encryptCredentials, type ServiceCredentials } from "#shell/credentials";
import { Field, Message } from "#shell/signin";
import { tokens } from "#shell/theme";

/**
 * Children that carry a role span both columns, while the fields fill the grid two in a row.
 */
const Fields = styled("div")({
  display: "grid",
  gridTemplateColumns: "1fr 1fr",
  gap: 12,
  maxWidth: tokens.width.label + tokens.width.field + 160,
  "& > [role]": { gridColumn: "1 / -1" },
});

/**
 * Details outside this type, such as mirn, get no field, but an edit keeps them, because the
 * changed field is spread over all decrypted details.
 */
type Name = Exclude<keyof ServiceCredentials, "mirn">;

const labels: Record<Name, string> = {
  url: "Service URL",
  authUrl: "Token URL",
  clientId: "Client ID",
  clientSecret: "Client secret",
  username: "User name",
  password: "Password",
  tenant_id: "Tenant ID",
  callbackUrl: "Callback URL",
  subscriptionId: "Subscription ID",
  tovrelUrl: "Document editor",
  domain: "Design domain",
};

const common: Name[] = ["url", "authUrl", "clientId", "clientSecret", "username", "password"];
/**
 * Keyed by service. One that isn't listed gets just the common fields, and the extra ones follow
 * after these.
 */
const more: Record<string, Name[]> = {
  signature: ["tenant_id", "callbackUrl"],
  communication: ["subscriptionId"],
};
const secrets: Name[] = ["clientSecret", "password"];

/** The details in a stored text, or nothing when another pass phrase protects them. */
function read(stored: string, passPhrase: string): ServiceCredentials | null {
  // An empty text means that nothing is stored yet, which must stay distinct from null: {} gives
  // empty fields, null gives the failure message as well.
  if (!stored) return {};
  try {
    return decryptCredentials(stored, passPhrase);
  } catch {
    return null;
  }
}

/** Encrypts the non-empty details. Unchanged details keep their text, since each encryption has a new salt. */
function write(details: ServiceCredentials, original: string, passPhrase: string): string {
  // A cleared field is dropped instead of stored as "". Clearing the last one gives "", the same
  // as no credentials.
  const filled = Object.fromEntries(Object.entries(details).filter(([, value]) => value !== ""));
  if (Object.keys(filled).length === 0) return "";
  // Typing a letter and deleting it again thus returns the very text of before, and the form sees
  // no change. If the original can't be read, this compares with null, and the details are
  // encrypted anew.
  const isOriginal = isSameJson(filled, read(original, passPhrase));
  return isOriginal ? original : encryptCredentials(filled, passPhrase);
}

interface CredentialsFieldsProps {
  service: string;
  /** The encrypted details; "" for none. */
  stored: string;
  /** As they were before the developer changed them. */
  original: string;
  onChange(stored: string): void;
}

/** The credentials of a service. They leave these fields only in encrypted form. */
export function CredentialsFields({ service, stored, original, onChange }: CredentialsFieldsProps) {
  const passPhrase = useAppContext((appCtx) => appCtx.secretKey);
  // Must stay above the early return, since React needs the same hooks in each render. The memo
  // saves a decryption when neither the text nor the pass phrase has changed.
  const details = useMemo(() => read(stored, passPhrase), [stored, passPhrase]);
  if (!passPhrase) {
    return (
      <Message
        kind="here"
        title="Credentials need a pass phrase"
        text="Set REACT_APP_PASSPHRASE for the app and start it again."
      />
    );
  }
  return (
    <Fields>
      {details === null && (
        <Message
          kind="failed"
          title="These credentials can't be read"
          text="They were stored with another pass phrase. What you enter replaces them."
        />
      )}
      {[...common, ...(more[service] ?? [])].map((name) => (
        <Field
          key={name}
          label={labels[name]}
          value={details?.[name] ?? ""}
          code
          type={secrets.includes(name) ? "password" : "text"}
          autoComplete="new-password"
          spellCheck={false}
          onChange={(value) => onChange(write({ ...details, [name]: value }, original, passPhrase))}
        />
      ))}
    </Fields>
  );
}
