/*
 * Lets the user enter, test and store the connection to the tenant that receives the copies. The
 * dialog edits its own copy of the stored connection, and nothing reaches the migration state
 * before "Connect" has obtained a token. "Test" takes the same path through
 * `testDestinationConnection` but leaves the state alone. `bind` and `text` tie each field to its
 * key in the form.
 */
import { Box, Button, Checkbox, FormControlLabel, Typography } from "@mui/material";
import { useState } from "react";
import { readRecord, readText } from "#base/json";
import { notify } from "#shell/context";
import { expectAnything, request } from "#shell/net";
import { Choice, DialogFrame, StackedField, TextInput, useRunSignal } from "#shell/widgets";
import { isSimulated, tokenRequest, type WriteConnection } from "./engine/index.ts";
import { changeState, currentMigration } from "./migration-store.ts";

/**
 * The keys of `WriteConnection` whose values are strings. Each such key maps to its own name and
 * the others to `never`, which vanishes when the union is read out. So `bind` can't be given the
 * checkbox's boolean by mistake.
 */
type TextKey = {
  [Key in keyof WriteConnection]: WriteConnection[Key] extends string ? Key : never;
}[keyof WriteConnection];

/**
 * "password" is also compared by name in `findGap` and in the dialog, where it decides whether a
 * user and a password are required.
 */
const grants = [
  { val: "client_credentials", label: "Client credentials" },
  { val: "password", label: "Password" },
];

const storageVersions = ["v3", "v2"].map((val) => ({ val, label: val }));

/**
 * Returns the message for the first missing value, or undefined when the connection is complete.
 * The user ID and password count only for the password grant, so with client credentials both may
 * be empty.
 */
function findGap({
  baseUrl,
  clientId,
  tenantId,
  clientSecret,
  grant_type,
  userId,
  password,
}: WriteConnection) {
  if (!baseUrl) return "No Base URL is defined!";
  if (!clientId) return "No Client ID is defined!";
  if (!tenantId) return "No Tenant ID is defined!";
  if (!clientSecret) return "No Secret is defined!";
  if (grant_type === "password" && !userId) return "No User ID is defined!";
  if (grant_type === "password" && !password) return "No password is defined!";
  return undefined;
}

/**
 * Asks for a token. With `connect`, the form's values and the token become the write connection, but not once the dialog is
 * closed: a run could have begun that would go on in another tenant.
 */
async function testDestinationConnection(
  form: WriteConnection,
  connect: boolean,
  dialog: AbortSignal,
): Promise<boolean> {
  // Drops outer spaces and trailing slashes, so that "host//" becomes "host" and paths can be
  // appended. This comes before the check for gaps: a base URL of nothing but slashes ends up
  // empty and is reported as missing.
  const connection = { ...form, baseUrl: form.baseUrl.trim().replace(/\/+$/, "") };
  const gap = findGap(connection);
  if (gap) {
    notify("error", gap);
    return false;
  }
  const result = await request({ ...tokenRequest(connection), isAction: true }, expectAnything);
  // The dialog may have been closed while the request was under way, so the signal is checked
  // after the wait and before anything is stored or announced.
  if (!result.ok || dialog.aborted) return false;
  const token = readText(readRecord(result.data).access_token);
  if (token) notify("success", "Connection to the destination subscription/tenant successfull");
  else notify("warning", "Authentication call returned success but no access_token found!");
  // Stores the cleaned base URL, not the text as typed. The new token replaces one that the form
  // may still carry from an earlier connection.
  if (token && connect) changeState({ envConfigWrite: { ...connection, token } });
  // True means that a token came, with or without `connect`. The dialog's closing depends on this
  // for "Connect"; "Test" ignores it.
  return token !== "";
}

/** The sign-in to the subscription that receives the copies, and how it keeps its publications. */
export function ConnectionDialog({ onClose }: { onClose(): void }) {
  const { state } = currentMigration();
  // The stored connection is only the initial value. Edits stay in the form and are lost if the
  // dialog is closed without connecting.
  const [form, setForm] = useState(state.envConfigWrite);
  // The ids that a run has gathered hold in one tenant only.
  const isBound = state.objectsArray.length > 0 && !isSimulated(state);
  const bind = (key: TextKey) => ({
    value: form[key],
    // Builds on the present form rather than the one of this render, so two changes in quick
    // succession don't undo each other.
    onChange: (value: string) => setForm((present) => ({ ...present, [key]: value })),
  });
  // A field without a hint is required unless told otherwise: "Client ID" is, "Publication tag" is
  // not. The tenant passes `true` itself because it gets a hint once it is bound, and the user ID
  // passes `hasPassword`.
  const text = (key: TextKey, label: string, hint?: string, required = hint === undefined) => (
    <StackedField label={label} hint={hint} required={required}>
      {(field) => (
        <TextInput
          {...field}
          {...bind(key)}
          type={key === "clientSecret" || key === "password" ? "password" : "text"}
          readOnly={key === "tenantId" && isBound}
          autoFocus={key === "tenantId"}
        />
      )}
    </StackedField>
  );
  // Hiding the password field doesn't clear its value, which is there again when the grant type is
  // switched back.
  const hasPassword = form.grant_type === "password";
  const runSignal = useRunSignal();
  return (
    <DialogFrame
      open
      title="Connect to the destination"
      onClose={onClose}
      main={{
        label: "Connect",
        // The promise goes to `closeIf`, so a missing value or a failed sign-in leaves the dialog
        // open with what was typed.
        run: (dialog) => dialog.closeIf(testDestinationConnection(form, true, dialog.signal)),
      }}
    >
      <Box sx={{ display: "grid", gridTemplateColumns: "1fr 1fr", gap: "10px 16px" }}>
        {text("baseUrl", "Base URL")}
        {text("tenantId", "Tenant ID", isBound ? "Another tenant needs a new run." : undefined, true)}
        {text("clientId", "Client ID")}
        {text("clientSecret", "Client secret")}
        <StackedField label="Grant type">
          {(field) => <Choice {...field} {...bind("grant_type")} choices={grants} />}
        </StackedField>
        {text("userId", "User ID", "The user whom the history of the copies names.", hasPassword)}
        {hasPassword && text("password", "Password")}
        <Box sx={{ gridColumn: "1 / -1" }}>
          <Button onClick={() => testDestinationConnection(form, false, runSignal())}>Test</Button>
        </Box>
        <Typography component="h3" sx={{ gridColumn: "1 / -1", mt: 1, fontWeight: 600 }}>
          Storage and viewer
        </Typography>
        <StackedField label="Storage version">
          {(field) => <Choice {...field} {...bind("cssVersion")} choices={storageVersions} />}
        </StackedField>
        {text("viewerAttributeName", "Publication attribute", "Receives the ID of a new publication.")}
        {text("viewerRenditionName", "Viewer rendition name", "Used where there is no such attribute.")}
        {text("viewerPublicationTagName", "Publication tag", "objectId when empty.")}
        <FormControlLabel
          sx={{ gridColumn: "1 / -1", m: 0, gap: 2 }}
          label="Tag publications with the object ID"
          control={
            <Checkbox
              size="small"
              checked={form.viewerPublicationStoreId}
              onChange={(_, viewerPublicationStoreId) => setForm({ ...form, viewerPublicationStoreId })}
            />
          }
        />
      </Box>
    </DialogFrame>
  );
}
