import { Box, styled } from "@mui/material";
import { useCallback, useEffect, useRef, useState } from "react";
import { flushSync } from "react-dom";
import type { JsonRecord } from "#base/json";
import { messageOf } from "#base/result";
import type { AppConfig } from "#shell/config";
import { notify, useAppContext } from "#shell/context";
import { setCanvasOpen } from "#shell/perspective";
import { confirmLeave, ModelerWarningBanner, PrintedAlone, UnsavedGuard, whileSaving } from "#shell/widgets";
import {
  confirmReplacement,
  deployEdited,
  isLatestVersion,
  type MayReplace,
  refuseReplacement,
  reportRefusal,
} from "./deploy-edited.tsx";
import type { EditedModel } from "./edited-model.ts";
import { ModelBar } from "./model-bar.tsx";
import type { ModelKind } from "./model-kind.ts";
import type { ModelList } from "./model-list.ts";
import { checkModel } from "./model-services.ts";
import { refuseEdits } from "./refuse-edits.ts";

/** What differs between the kinds of models that are edited in an `EditorPage`. */
export interface Editor {
  kind: ModelKind;
  list: ModelList;
  /** The list's title. */
  listName: string;
  validationPath: string;
  canSave(config: AppConfig): boolean;
  nameOf(model: JsonRecord): string;
  /** Shows a model in a new element. */
  mount(place: HTMLElement, model: JsonRecord, options: MountOptions): Promise<Modeler>;
  /** Closes the open model, or only the given one. */
  close(opened?: EditedModel): void;
}

export interface MountOptions {
  /** @param edited the model with the change, if its name may be another now */
  onChange(isChanged: boolean, edited?: JsonRecord): void;
  /** Stores the model where it was opened. Rejects with the reason. */
  deploy(model: JsonRecord): Promise<void>;
  /** Removes the element. */
  signal: AbortSignal;
}

export interface Modeler {
  element: HTMLElement;
  /** The edited model, with text that is still being typed. */
  read(): JsonRecord;
  showIssues(issues: object[]): void;
}

const Place = styled("div")({
  display: "flex",
  flex: 1,
  minHeight: 0,
  // Keeps what a modeler stacks below the app's dialogs, and above the API Drawer.
  zIndex: 2,
  "& > *": { flex: 1, minWidth: 0 },
});

/** An open model with its bar and its modeler. It has no recovery copy, so leaving it with changes asks first. */
export function EditorPage({ editor, model: opened }: { editor: Editor; model: EditedModel }) {
  const { json, id, version, deploymentSpace } = opened;
  const [modeler, setModeler] = useState<Modeler>();
  const [isChanged, setChanged] = useState(false);
  const [isWarned, setWarned] = useState(false);
  const canSave = useAppContext(({ config }) => editor.canSave(config));
  const [name, setName] = useState(() => editor.nameOf(json));
  useEffect(() => {
    setCanvasOpen(true);
    return () => setCanvasOpen(false);
  }, []);
  /** Ends a deployment that still looks for newer versions when the changes are discarded. */
  const deployment = useRef(new AbortController());
  /** The stored version that the modeler's content comes from. It can stay open after it was saved. */
  const storedModel = useRef<{ id: string | null; json: JsonRecord }>({ id, json });
  /** What the modeler held then. */
  const storedText = useRef("");
  const deployJson = useCallback(
    async (model: JsonRecord, mayReplace: MayReplace) => {
      const { signal } = deployment.current;
      const { current } = storedModel;
      const opened = { ...current, key: editor.kind.keyOf(current.json), deploymentSpace, sourceType: null };
      const stored = await deployEdited(editor.kind, editor.list, opened, model, mayReplace, signal);
      if (stored?.ok) {
        storedModel.current = { id: stored.data, json: model };
        storedText.current = JSON.stringify(model);
      }
      return stored;
    },
    [editor, deploymentSpace],
  );
  const mount = useCallback(
    (place: HTMLDivElement) => {
      const end = new AbortController();
      storedModel.current = { id, json };
      storedText.current = "";
      setChanged(false);
      setName(editor.nameOf(json));
      const onChange = (isChanged: boolean, edited?: JsonRecord) => {
        setChanged(isChanged);
        if (edited) setName(editor.nameOf(edited));
      };
      const deploy = async (model: JsonRecord) => {
        const stored = await whileSaving(() => deployJson(model, refuseReplacement));
        if (stored?.ok === false) throw new Error(stored.reason);
        if (stored) notify("success", `${editor.nameOf(model)} is deployed.`);
      };
      editor.mount(place, json, { onChange, deploy, signal: end.signal }).then(
        (mounted) => {
          if (end.signal.aborted) return;
          // A modeler completes what older models lack, which is no change.
          if (id !== null) storedText.current = JSON.stringify(mounted.read());
          setModeler(mounted);
        },
        (error) =>
          end.signal.aborted || notify("error", `The model could not be opened.|${messageOf(error)}`),
      );
      return () => end.abort();
    },
    [editor, json, id, deployJson],
  );

  const deploy = async () => {
    if (!modeler) return;
    const model = flushSync(modeler.read);
    const title = editor.nameOf(model);
    const stored = await refuseEdits(modeler.element, async () => {
      const { kind } = editor;
      // A diagram also stores the tables that it comes with, which others may have replaced.
      const isStored = !kind.includedModels && JSON.stringify(model) === storedText.current;
      if (!isStored || !(await isLatestVersion(kind, kind.keyOf(model), storedModel.current.id)))
        return deployJson(model, confirmReplacement);
      notify("warning", `${title} has no changes to deploy.`);
    });
    if (stored?.ok) {
      notify("success", `${title} is deployed.`);
      return editor.close(opened);
    }
    if (stored) reportRefusal(title, stored, modeler.showIssues);
  };
  const discard = () => {
    deployment.current.abort();
    // Another model can be opened in place of this one.
    deployment.current = new AbortController();
    editor.close();
  };
  const close = () => {
    // The guard must know of text that is still being typed.
    flushSync(() => modeler?.read());
    confirmLeave(() => editor.close());
  };
  return (
    <Box sx={{ display: "flex", flexDirection: "column", flex: 1, minWidth: 0 }}>
      <ModelBar
        listName={editor.listName}
        name={name}
        isNew={id === null}
        version={version}
        isChanged={isChanged}
        isReady={modeler !== undefined}
        canSave={canSave}
        onValidate={async () =>
          modeler && checkModel(editor.validationPath, modeler.read(), modeler.showIssues)
        }
        onSave={deploy}
        onClose={close}
      />
      {!isWarned && <ModelerWarningBanner outClosing={() => setWarned(true)} />}
      <Place ref={mount} />
      <PrintedAlone shown=":is(case-modeler, decision-modeler, drd-modeler)" />
      <UnsavedGuard hasChanges={isChanged} onDiscard={discard}>
        Your changes to {name} will be lost.
      </UnsavedGuard>
    </Box>
  );
}
