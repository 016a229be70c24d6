/*
 * Builds two popups for credentials: one chooses where a task's call gets its access token, the
 * other edits the record for a service's callback. In the first, the task's stencil decides which
 * sources are offered, `readAuthentication` turns the stored value into a draft, and the form
 * shows the fields of the chosen source. Edits go up through `onChange` as new drafts, from which
 * `writeAuthentication` makes the value to store. The second popup leaves reading and writing to
 * `recordPopup`, and both forms share the client fields.
 */
import type { JsonRecord } from "#base/json";
import {
  type EditorVariant,
  type FormProps,
  type PropertyEntry,
  type PropertyPopup,
  popupEditor,
  useEditorVariant,
} from "#modelers/frame";
import { FieldColumns, FormField, InfoTip, RadioGroup, Select } from "#modelers/kit";
import { type RowProps, RowSecret, RowSelect, RowText } from "../lists/row-fields.tsx";
import {
  type Authentication,
  type AuthOption,
  readAuthentication,
  userConnectionType,
  withoutUnusedUserId,
  writeAuthentication,
} from "./authentication.ts";
import { recordPopup } from "./record-popup.ts";

/** What the popup offers for a kind of task. */
interface TokenSources {
  readonly options: readonly AuthOption[];
  /** Chosen while no value is stored. */
  readonly defaultOption?: AuthOption;
  readonly showOptionsAsDropdown?: boolean;
  readonly info: string;
}

const platformSources: TokenSources = {
  options: ["useCurrent", "useNew"],
  info: "With the current user's token, the task has that user's rights.",
};

const httpSources: TokenSources = {
  options: ["useCurrent", "useConnection", "useNew"],
  info: "The token is sent to the service that the task calls. Use the current user's token only with services that you trust.",
};

/**
 * Keyed by the stencil id without its namespace. In the agentTask entry the spread must come
 * first, so that the entry's own options replace the platform's and just `info` carries over.
 */
const sourcesByStencil: Readonly<Record<string, TokenSources>> = {
  HttpTask: httpSources,
  TesselCaptureTask: httpSources,
  agentTask: {
    ...platformSources,
    options: ["useCurrent", "useConnection", "useInitiator", "useNew"],
    defaultOption: "useInitiator",
    showOptionsAsDropdown: true,
  },
};

const sourcesOf = ({ shape }: PropertyEntry) =>
  sourcesByStencil[shape.stencil.idWithoutNs] ?? platformSources;

/**
 * The `Record` type demands a label for each `AuthOption`, so a new option doesn't compile until
 * it has one.
 */
const sourceLabels: Record<AuthOption, string> = {
  useCurrent: "Current user's token",
  useConnection: "Connection",
  useInitiator: "Process initiator's token",
  useNew: "OAuth 2.0",
};

const notSet = { value: "", label: "None" };

const grantTypes = [
  notSet,
  { value: "client_credentials", label: "Client credentials" },
  { value: "password", label: "Password" },
  { value: "authorization_code", label: "Authorization code" },
];

const contentTypes = [
  notSet,
  ...["application/x-www-form-urlencoded", "application/json"].map((value) => ({ value, label: value })),
];

/**
 * The stored value doubles as the label. Choosing it is what makes `ConnectionFields` ask for a
 * user id.
 */
const connectionTypes = [notSet, { value: userConnectionType, label: userConnectionType }];

function AuthenticationForm({ draft, entry, onChange }: FormProps<Authentication>) {
  const { options: offered, showOptionsAsDropdown, info } = sourcesOf(entry);
  // A stored source stays selectable on a task that doesn't offer it.
  const stored = readAuthentication(entry.value)?.authOption;
  // The set drops a stored source that is offered anyway. An HttpTask that stores `useInitiator`
  // gets useCurrent, useConnection, useNew, useInitiator; one that stores `useNew` gets no fourth
  // option. The stored source comes from the entry and not from the draft, so it stays in the list
  // after the user picks another.
  const options = [...new Set(stored ? [...offered, stored] : offered)].map((value) => ({
    value,
    label: sourceLabels[value],
  }));
  // Leaves `fields` alone, so switching from Connection to OAuth 2.0 and back loses nothing that
  // was typed. The cast holds because the values in `options` are all of type `AuthOption`.
  const choose = (option: string) => onChange({ ...draft, authOption: option as AuthOption });
  // The row fields edit a flat row, so they get the nested `fields` record, and each new row is
  // put back beside the chosen source.
  const fields: RowProps = { row: draft.fields, onChange: (row) => onChange({ ...draft, fields: row }) };
  return (
    <>
      <InfoTip
        summary="How the task gets its access token."
        tip={`${info} To remove the authentication, choose OAuth 2.0 and leave its fields empty.`}
      />
      {showOptionsAsDropdown ? (
        <FormField label="Token source">
          {(id) => <Select id={id} value={draft.authOption ?? ""} options={options} onChange={choose} />}
        </FormField>
      ) : (
        <RadioGroup label="Token source" value={draft.authOption} options={options} onChange={choose} />
      )}
      {draft.authOption === "useConnection" && <ConnectionFields {...fields} />}
      {draft.authOption === "useNew" && <OAuthFields {...fields} />}
    </>
  );
}

/**
 * The type and the user id appear just in variants that have connection types. A change of type
 * passes the row through `withoutUnusedUserId`, because the user id field disappears with its type
 * and its value would otherwise stay behind unseen.
 */
function ConnectionFields(fields: RowProps) {
  const { hasConnectionTypes } = useEditorVariant().authentication;
  return (
    <FieldColumns>
      <RowText {...fields} member="connectionName" label="Connection name" />
      {hasConnectionTypes && (
        <RowSelect
          row={fields.row}
          member="connectionType"
          label="Connection type"
          options={connectionTypes}
          onChange={(row) => fields.onChange(withoutUnusedUserId(row))}
        />
      )}
      {hasConnectionTypes && fields.row.connectionType === userConnectionType && (
        <RowText {...fields} member="userId" label="User id" />
      )}
    </FieldColumns>
  );
}

/**
 * The fields are the same for all grant types and none is marked as required, because leaving them
 * empty is how the user removes the authentication.
 */
const OAuthFields = (fields: RowProps) => (
  <>
    <RowText {...fields} member="authenticationUrl" label="Authentication URL" />
    <FieldColumns>
      <RowSelect {...fields} member="grantType" label="Grant type" options={grantTypes} />
      <RowSelect {...fields} member="contentType" label="Content type" options={contentTypes} />
      <ClientFields {...fields} />
      <RowText {...fields} member="scope" label="Scope" />
      <RowText {...fields} member="clientData" label="Client data" />
      <RowText {...fields} member="username" label="User name" />
      <RowSecret {...fields} member="password" label="Password" />
      <RowText {...fields} member="redirectURI" label="Redirect URI" />
      <RowText {...fields} member="code" label="Authorization code" />
    </FieldColumns>
  </>
);

/**
 * Both forms keep these two values under the same member names. The secret uses `RowSecret`, which
 * holds it in a password input until the user asks to see it.
 */
const ClientFields = (fields: RowProps) => (
  <>
    <RowText {...fields} member="clientId" label="Client id" />
    <RowSecret {...fields} member="clientSecret" label="Client secret" />
  </>
);

/** How the engine gets the access token for a task's call. */
export const authenticationDetails = ({ authentication }: EditorVariant): PropertyPopup => ({
  type: "oauth2-details",
  ...popupEditor<Authentication>({
    className: "authentication-details-popup",
    // The stencil's default applies here, on opening. An agentTask with nothing stored therefore
    // starts with `useInitiator`, and saving it untouched stores `useInitiatorAuthToken: true`.
    read: (value, entry) => readAuthentication(value, sourcesOf(entry).defaultOption),
    // The settings come from the enclosing call, since `write` is not a component and can't use
    // the `useEditorVariant` hook.
    write: (draft, { value }) => ({ value: writeAuthentication(draft, value, authentication) }),
    Form: AuthenticationForm,
  }),
});

/**
 * The draft is itself the row here, with no source around it. The grant type is free text, unlike
 * in `OAuthFields`, so that it can hold an expression. A field added to this form also has to be
 * named in the `members` of `asyncCallbackDetails`.
 */
function CallbackForm({ draft, onChange }: FormProps<JsonRecord>) {
  const fields = { row: draft, onChange };
  return (
    <>
      <InfoTip
        summary="The credentials for the service's callback."
        tip="Enter a client, a connection or both. Each field may hold an expression that names a process variable."
      />
      <ClientFields {...fields} />
      <RowText {...fields} member="grantType" label="Grant type" />
      <RowText {...fields} member="connectionName" label="Connection name" />
    </>
  );
}

/** The credentials with which a service calls a waiting task back. */
export const asyncCallbackDetails: PropertyPopup = {
  type: "async-callback-details",
  ...recordPopup({
    size: "small",
    members: ["clientId", "clientSecret", "grantType", "connectionName"],
    Form: CallbackForm,
  }),
};
