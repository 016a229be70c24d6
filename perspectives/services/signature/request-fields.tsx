import { Alert, Button, FormControlLabel, Radio, RadioGroup } from "@mui/material";
import { chooseFiles } from "#base/file";
import type { ContentObject } from "#content/objects";
import { signatureCredentials, testCallbackUrl } from "#perspectives/services/clients/signature";
import {
  BusyButton,
  CheckInput,
  FieldGrid,
  type Form,
  LinesInput,
  StackedRow,
  Tag,
  TextInput,
  useBusyKeys,
} from "#shell/widgets";
import type { RequestDraft } from "./request-draft.ts";
import { SignerListEditor } from "./signer-list-editor.tsx";

interface FieldsProps {
  form: Form<RequestDraft>;
}

/** What is uploaded. An object of the library brings its own file and id. */
export function DocumentFields({ form, object }: FieldsProps & { object?: ContentObject }) {
  const { file, name, fixedExpiry } = form.values;
  async function chooseFile() {
    const [chosen] = await chooseFiles("");
    if (!chosen) return;
    form.set("file", chosen);
    if (name === "" || name === file?.name) form.set("name", chosen.name);
  }
  return (
    <>
      <h2>Document</h2>
      {object && (
        <p className="hint">
          Sends the stored document, without the markups and redactions that are drawn in the viewer.
          {object.version_no !== "1.0" &&
            " Requests for earlier versions stay open until you delete their documents under Signature, Documents."}
        </p>
      )}
      {!object && (
        <StackedRow form={form} name="file">
          {({ id }) => (
            <div className="buttons">
              <Button id={id} aria-label="Choose file" onClick={chooseFile}>
                Choose file
              </Button>
              {file?.name}
            </div>
          )}
        </StackedRow>
      )}
      <FieldGrid columns={3}>
        <StackedRow form={form} name="name">
          {(field) => <TextInput {...field} placeholder="Document to sign.pdf" />}
        </StackedRow>
        {!object && (
          <StackedRow form={form} name="externalId">
            {(field) => <TextInput {...field} code />}
          </StackedRow>
        )}
        <div>
          <StackedRow form={form} name="expireDays">
            {(field) => (
              <TextInput
                {...field}
                unit="days"
                placeholder="At most 30"
                disabled={fixedExpiry}
                value={fixedExpiry ? "7" : field.value}
              />
            )}
          </StackedRow>
          <CheckInput
            label="After one week"
            value={fixedExpiry}
            onChange={(on) => form.set("fixedExpiry", on)}
          />
        </div>
      </FieldGrid>
      <CallbackTest form={form} />
    </>
  );
}

/** The service is given the credentials' callback address only after that has answered. */
function CallbackTest({ form }: FieldsProps) {
  const busy = useBusyKeys();
  const { callbackUrl } = signatureCredentials();
  if (!callbackUrl) return null;
  const test = async () =>
    form.set("callbackUrl", (await testCallbackUrl(callbackUrl)).ok ? callbackUrl : "");
  return (
    <div className="buttons">
      <BusyButton busy={busy.has("test")} onClick={() => busy.during("test", test)}>
        Test callback URL
      </BusyButton>
      <code>{callbackUrl}</code>
      {form.values.callbackUrl ? (
        <Tag tone="done">Gets the events</Tag>
      ) : (
        <Tag>Used after a successful test</Tag>
      )}
    </div>
  );
}

/** Who signs: chosen in the service's own window, or listed here. */
export function SigningFields({ form }: FieldsProps) {
  const { usesPopup, signers } = form.values;
  const problem = form.errors.get("signers");
  return (
    <>
      <h2>Signers</h2>
      <RadioGroup
        aria-label="Signers"
        value={usesPopup ? "popup" : "list"}
        onChange={(_, way) => form.set("usesPopup", way === "popup")}
      >
        <FormControlLabel
          value="popup"
          control={<Radio size="small" />}
          label="Sign and add others in the service's window"
        />
        <FormControlLabel
          value="list"
          control={<Radio size="small" />}
          label="Send a request to the signers listed here"
        />
      </RadioGroup>
      {!usesPopup && (
        <>
          <SignerListEditor value={signers} onChange={(changed) => form.set("signers", changed)} />
          <StackedRow form={form} name="subject">
            {(field) => <TextInput {...field} />}
          </StackedRow>
          <StackedRow form={form} name="message">
            {(field) => <LinesInput {...field} minRows={2} />}
          </StackedRow>
          {problem && <Alert severity="error">{problem}</Alert>}
        </>
      )}
    </>
  );
}
