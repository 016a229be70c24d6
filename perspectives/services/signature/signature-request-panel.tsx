import { Alert, type AlertColor, Button } from "@mui/material";
import { ArrowClockwiseIcon, SignatureIcon } from "@phosphor-icons/react";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { failure, type Result, success } from "#base/result";
import { type ContentObject, readMeantVersion } from "#content/objects";
import {
  createSignatureRequest,
  isAwaited,
  isUnsent,
  loadDocumentStatus,
  type SignatureDocument,
} from "#perspectives/services/clients/signature";
import {
  BusyButton,
  FormScreen,
  focusIfLost,
  LoadStatus,
  refuseEntries,
  UnsavedGuard,
  useBusyKeys,
  useForm,
  useLoad,
} from "#shell/widgets";
import { DocumentState } from "./document-state.tsx";
import { draftAfter, draftFields, type RequestDraft, uploadDocumentForSignature } from "./request-draft.ts";
import { DocumentFields, SigningFields } from "./request-fields.tsx";
import { loadSignatureSdk, openSignPopup, type SignPopup } from "./sign-popup.ts";

/** Milliseconds between looks at the popup, since a page gets no event when another window is closed. */
const watchInterval = 300;

type PopupState = SignPopup | "closed" | null;

const isOpen = (popup: PopupState): popup is SignPopup => popup !== null && popup !== "closed";

interface SignatureRequestPanelProps {
  /** The library's object that is signed. Its id is the document's external id. */
  object?: ContentObject;
  /** A document that the service has already. With neither, the developer chooses a file. */
  documentId?: string;
  /** The document's status where the panel was opened, which may be older. */
  knownStatus?: string;
  /** The document's state was read anew. */
  onChange?(): void;
}

/** Follows one document from its upload until it is signed. */
export function SignatureRequestPanel({
  object,
  documentId,
  knownStatus,
  onChange,
}: SignatureRequestPanelProps) {
  const busy = useBusyKeys();
  const [uuid, setUuid] = useState(documentId);
  const [popup, setPopup] = useState<PopupState>(null);
  const [problem, setProblem] = useState("");
  const state = useLoad(object?.id ?? "", async (signal) => {
    const loaded = await loadDocumentStatus({ objectId: object?.id, uuid }, signal);
    if (knownStatus !== undefined && loaded.ok && loaded.data?.status !== knownStatus) onChange?.();
    return loaded;
  });
  const document = state.data;
  /** The object's document before the new request. The service still finds it for the object. */
  const [former, setFormer] = useState<SignatureDocument>();
  const initial = draftAfter(former, object);
  const form = useForm(initial, draftFields(!object && !document));

  async function refresh(): Promise<void> {
    await state.reload();
    onChange?.();
  }

  const onPopupEnd = useEffectEvent(() => refresh().then(() => setPopup("closed")));
  useEffect(() => {
    if (!isOpen(popup)) return;
    const watch = setInterval(() => {
      if (!popup.hasEnded()) return;
      clearInterval(watch);
      void onPopupEnd();
    }, watchInterval);
    return () => clearInterval(watch);
  }, [popup]);

  /** Ends a request whose document is still being uploaded. */
  const sending = useRef(new AbortController());
  function discard(): void {
    sending.current.abort();
    sending.current = new AbortController();
    form.discard();
  }

  /** Fails if somebody has sent the same file since the panel has read its state: its signers would be asked twice. */
  async function checkUnsent(): Promise<Result<unknown>> {
    const latest = await loadDocumentStatus({ objectId: object?.id, uuid });
    if (!latest.ok || !latest.data || latest.data.id === former?.id) return latest;
    if (latest.data.id === document?.id && isUnsent(latest.data)) return latest;
    state.set(latest.data);
    return failure(
      "Nothing was sent, since this file has reached the service meanwhile. Look at its state first.",
    );
  }

  /** A document that was uploaded isn't uploaded again when a later step has failed. */
  async function start(draft: RequestDraft): Promise<Result<unknown>> {
    const { signal } = sending.current;
    const sdk = draft.usesPopup ? await loadSignatureSdk() : success(null);
    if (!sdk.ok) return sdk;
    const unsent = await checkUnsent();
    if (!unsent.ok) return unsent;
    // Entering the signers takes a while, in which somebody may add a version.
    const latest = object && !document ? await readMeantVersion(object) : object;
    if (object && !latest) return failure(`Nothing was sent, since ${object.name} can't be read.`);
    if (latest?.id !== object?.id)
      return failure(
        "Nothing was sent, since this file has a newer version. Open Signature again to send that.",
      );
    const uploaded = document ? success(document) : await uploadDocumentForSignature(draft, object);
    if (!uploaded.ok) return uploaded;
    setUuid(uploaded.data.id);
    state.set(uploaded.data);
    if (signal.aborted) return success(null);
    if (draft.usesPopup) {
      const opened = await openSignPopup(uploaded.data.id, object?.id);
      if (opened.ok) setPopup(opened.data);
      // The answer of an upload may say no more than where the document is.
      if (!document) await busy.during("docLabel", refresh);
      return opened;
    }
    const created = await createSignatureRequest(uploaded.data, draft);
    await refresh();
    return created;
  }

  const submit = () =>
    form.submit(async (draft) => {
      setProblem("");
      setPopup(null);
      const result = await start(draft);
      if (!result.ok) setProblem(result.reason);
      return result.ok;
    });

  function startOver(): void {
    // Without an object the next file is another one, for other people.
    setFormer((object && document) ?? undefined);
    setUuid(undefined);
    setPopup(null);
    setProblem("");
    state.set(null);
  }

  const [severity, notice] = document ? popupNotice(popup, document) : [];
  const canSend = document === null || (document !== undefined && isUnsent(document) && !isOpen(popup));
  const { usesPopup } = form.values;
  const sendLabel = usesPopup ? "Open signing window" : "Send for signature";
  // Sending and starting over both take away the button that was pressed.
  const screen = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when the buttons change.
  useEffect(() => focusIfLost(screen.current), [canSend, document === null]);
  return (
    <FormScreen ref={screen} tabIndex={-1} sx={{ outline: "none" }}>
      <UnsavedGuard
        hasChanges={canSend && form.changed.some((name) => name !== "usesPopup")}
        onDiscard={discard}
      >
        <p>The signature request hasn't been sent.</p>
      </UnsavedGuard>
      <LoadStatus load={state} name="document's state" skeleton />
      {notice && <Alert severity={severity}>{notice}</Alert>}
      {document && (
        <DocumentState document={document}>
          <BusyButton
            startIcon={<ArrowClockwiseIcon />}
            busy={busy.has("docLabel")}
            onClick={() => busy.during("docLabel", refresh)}
          >
            Reload
          </BusyButton>
          {!documentId && !isOpen(popup) && (
            <Button disabled={busy.has("sign")} onClick={startOver}>
              New request
            </Button>
          )}
        </DocumentState>
      )}
      {document === null && former && isAwaited(former) && (
        <Alert severity="warning">
          The earlier request stays open until you delete its document under Signature, Documents: its signers
          can still sign it.
        </Alert>
      )}
      {document === null && !initial.usesPopup && (
        <Alert severity="info">
          The signers are those of the earlier request. Their passwords aren't kept.
        </Alert>
      )}
      {document === null && <DocumentFields form={form} object={object} />}
      {canSend && <SigningFields form={form} />}
      {problem && <Alert severity="error">{problem}</Alert>}
      {canSend && (
        <div className="buttons">
          <BusyButton
            variant="contained"
            color="primary"
            startIcon={<SignatureIcon />}
            busy={busy.has("sign")}
            onClick={() => busy.during("sign", () => refuseEntries(screen.current, submit))}
          >
            {document ? sendLabel : usesPopup ? "Upload and sign" : "Upload and send"}
          </BusyButton>
        </div>
      )}
    </FormScreen>
  );
}

function popupNotice(popup: PopupState, document: SignatureDocument): [AlertColor, string] | [] {
  if (isOpen(popup)) return ["info", "Signing is in progress in the service's window."];
  if (popup === "closed" && isUnsent(document)) {
    return ["warning", "The signing window was closed without a signature. The request is still open."];
  }
  return [];
}
