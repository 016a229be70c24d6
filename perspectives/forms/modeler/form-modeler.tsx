import { Box, Typography } from "@mui/material";
import { ExportIcon } from "@phosphor-icons/react";
import { useEffect, useRef, useState } from "react";
import { callForms, offerServiceThemes } from "#content/forms";
import { notify, useAppContext } from "#shell/context";
import { JsonViewer } from "#shell/json";
import { setCanvasOpen } from "#shell/perspective";
import {
  BusyButton,
  confirmLeave,
  FieldGrid,
  LoadStatus,
  ModelerWarningBanner,
  OpenedBar,
  TabbedView,
  Tag,
  UnsavedGuard,
  useBusyKeys,
  useLoad,
  useSaveKey,
  whileSaving,
} from "#shell/widgets";
import { downloadForm, findRequiredWithoutField, loadDraft, toViewRecord } from "../form-operations.ts";
import { SettingsFields } from "../form-settings.tsx";
import { SchemaEditor } from "../schema/schema-editor.tsx";
import { StatusTag } from "../status-tag.tsx";
import { FormVersions } from "./form-versions.tsx";
import { sendDraft } from "./send-draft.tsx";
import { useDraft } from "./use-draft.ts";

const htmlElementId = "form-designer";

interface FormModelerProps {
  localReference: string;
  /** Opens another draft, or without one the list. */
  onOpen(localReference?: string): void;
}

/** One draft in place of the list. Edits of schema and settings go into the draft whenever their tab is left. */
export default function FormModeler({ localReference, onOpen }: FormModelerProps) {
  const draft = useDraft(localReference);
  const { load, settings, schemas, writeFailure } = draft;
  const form = load.data;
  const [tab, setTab] = useState(0);
  const [designerFailure, setDesignerFailure] = useState<string>();
  useEffect(() => {
    setCanvasOpen(true);
    return () => setCanvasOpen(false);
  }, []);

  const openTab = async (next: number) => (await draft.applyEdits()) && setTab(next);
  const loadVersion = async (versionId: string) => {
    const loaded = await loadDraft({ definitionId: form?.id, versionId });
    if (loaded === localReference) await load.reload();
    else if (loaded) confirmLeave(() => onOpen(loaded));
  };
  const close = async () => {
    if (draft.hasEdits) await whileSaving(draft.applyEdits);
    confirmLeave(onOpen);
  };
  const designerOpened = (failure?: string) => {
    setDesignerFailure(failure);
    // The window that had the draft before may have changed it.
    if (!failure) void load.reload();
  };
  const notEditable = designerFailure && (
    <Typography>This draft can't be edited. {designerFailure}</Typography>
  );

  return (
    <Box sx={{ display: "flex", flexDirection: "column", flex: 1, minWidth: 0 }}>
      <OpenedBar
        listName="Forms"
        name={form?.name ?? ""}
        onClose={close}
        tags={
          <>
            {form && <StatusTag status={form.status} />}
            {form?.versionLabels?.length ? <Tag>Version {form.versionLabels.join(", ")}</Tag> : null}
            {draft.hasUnsavedChanges && <Tag tone="carried">Unsaved changes</Tag>}
          </>
        }
      >
        <FormButtons localReference={localReference} draft={draft} />
      </OpenedBar>
      <ModelerWarningBanner />
      <Box sx={{ px: 4 }}>
        <LoadStatus load={load} name="form" skeleton />
        {writeFailure && (
          <Typography role="alert" sx={{ color: "failed", my: 2 }}>
            Your last change could not be stored in this browser: {writeFailure}. Save or export the form to
            keep it.
          </Typography>
        )}
      </Box>
      {form && settings && schemas && (
        <TabbedView
          open={tab}
          onOpen={openTab}
          tabs={[
            {
              label: "Design",
              bare: true,
              keepMounted: true,
              content: (
                <Designer
                  localReference={localReference}
                  onOpened={designerOpened}
                  onTyping={draft.markTyping}
                />
              ),
            },
            {
              label: "Schema",
              content: notEditable || (
                <SchemaEditor
                  value={schemas}
                  onChange={(edited) => draft.edit({ schemas: edited })}
                  onValidity={(isValid) => draft.edit({ isSchemaBroken: !isValid })}
                  onDiscard={draft.hasEdits ? draft.discardEdits : undefined}
                />
              ),
            },
            {
              label: "Settings",
              content: notEditable || (
                <FieldGrid columns={2} sx={{ maxWidth: 760 }}>
                  <SettingsFields value={settings} onChange={(edited) => draft.edit({ settings: edited })} />
                </FieldGrid>
              ),
            },
            {
              label: "Versions",
              bare: true,
              content: <FormVersions key={form.updateTime} form={form} onLoad={loadVersion} />,
            },
            { label: "JSON", content: <JsonViewer jsonValue={toViewRecord(form)} /> },
          ]}
        />
      )}
      <UnsavedGuard hasChanges={draft.hasEdits || writeFailure !== undefined} onDiscard={draft.discardEdits}>
        <p>Your last changes to {form?.name} aren't in its draft yet.</p>
      </UnsavedGuard>
    </Box>
  );
}

interface FormButtonsProps {
  localReference: string;
  draft: ReturnType<typeof useDraft>;
}

/** Exports, publishes and saves the form, each with the edits that aren't in the draft yet. */
function FormButtons({ localReference, draft }: FormButtonsProps) {
  const { load, settings } = draft;
  const form = load.data;
  const canSave = useAppContext((appCtx) => appCtx.config.forms.allow_form_model_save !== false);
  const busy = useBusyKeys();
  const isSending = busy.has("saveForm") || busy.has("publishForm");
  const isPublished = form?.status === "PUBLISHED" && !draft.hasUnsavedChanges;

  const afterEdits = (key: string, work: () => unknown) =>
    busy.during(key, () => whileSaving(async () => (await draft.applyEdits()) && work()));
  const send = (operation: "saveForm" | "publishForm") =>
    afterEdits(operation, async () => {
      const steps =
        operation === "publishForm" && !form?.id ? (["saveForm", operation] as const) : [operation];
      let isDone = true;
      for (const step of steps) isDone &&= await sendDraft(step, localReference);
      await load.reload();
      if (!isDone) return;
      if (operation === "saveForm") return notify("success", `Saved ${settings?.name}.`);
      const text = `Published ${settings?.name}.`;
      const names = (await findRequiredWithoutField(localReference)).join(", ");
      if (names === "") return notify("success", text);
      notify(
        "warning",
        `${text}|These required properties have no field, so nobody can fill them in: ${names}`,
      );
    });

  const saveButton = useRef<HTMLButtonElement>(null);
  useSaveKey(saveButton, () => {
    const field = leaveField();
    // The designer hands on what was entered there.
    setTimeout(() => {
      field?.focus();
      saveButton.current?.click();
    });
  });

  return (
    <>
      <BusyButton
        busy={busy.has("export")}
        startIcon={<ExportIcon size={16} />}
        onClick={() => afterEdits("export", () => downloadForm(localReference))}
      >
        Export
      </BusyButton>
      {canSave && (
        <>
          <BusyButton
            busy={busy.has("publishForm")}
            disabled={!form || isSending || isPublished}
            onClick={() => send("publishForm")}
          >
            Publish
          </BusyButton>
          <BusyButton
            ref={saveButton}
            variant="contained"
            color="primary"
            busy={busy.has("saveForm")}
            disabled={!form || isSending || isPublished}
            onClick={() => send("saveForm")}
          >
            Save
          </BusyButton>
        </>
      )}
    </>
  );
}

/** Takes the focus from its field, which may lie in the designer, and so ends what is being entered there. */
function leaveField(): HTMLElement | undefined {
  let field = document.activeElement;
  while (field?.shadowRoot?.activeElement) field = field.shadowRoot.activeElement;
  if (!(field instanceof HTMLElement)) return undefined;
  field.blur();
  return field;
}

interface DesignerProps {
  localReference: string;
  /** Gets the reason when the designer can't have the draft. */
  onOpened(failure?: string): void;
  /** Runs for each character that is typed in a property's field. */
  onTyping(): void;
}

/** While it is open, no other window can change the draft. */
function Designer({ localReference, onOpened, onTyping }: DesignerProps) {
  const load = useLoad(localReference, async (signal) => {
    await offerServiceThemes();
    signal.throwIfAborted();
    const opened = await callForms("editForm", { localReference, htmlElementId });
    onOpened(opened.ok ? undefined : opened.reason);
    return opened;
  });
  useEffect(() => () => void callForms("disposeDesigner", { htmlElementId }), []);
  return (
    <Box sx={{ display: "flex", flexDirection: "column", flex: 1, minWidth: 0 }}>
      {load.status !== "ready" && (
        <Box sx={{ px: 4 }}>
          <LoadStatus load={load} name="designer" skeleton />
        </Box>
      )}
      <Box
        id={htmlElementId}
        sx={{ flex: 1, minHeight: 0 }}
        onInput={({ nativeEvent }) => isInProperties(nativeEvent) && onTyping()}
      />
    </Box>
  );
}

/** The designer's search fields and its preview change nothing. */
const isInProperties = (event: Event): boolean =>
  event.composedPath().some((node) => node instanceof Element && node.localName === "kzrd-properties-window");
