import { useEffect, useRef, useState } from "react";
import { classNames } from "#base/class-names";
import { fileToBase64, givenFiles } from "#base/file";
import { failure, type Result } from "#base/result";
import { Dialog } from "../controls/dialog.tsx";
import { ErrorBanner } from "../controls/error-banner.tsx";
import { Icon } from "../icons/icon.tsx";
import { type BodyReader, type Endpoint, type ModelEnvelope, postModel } from "./model-services.ts";

export interface ImportTexts {
  readonly title: string;
  readonly prompt: string;
  readonly note: string;
  /** The accessible name of the file input. */
  readonly fileLabel: string;
  /** Precedes every error. */
  readonly errorHeading?: string;
  readonly close?: string;
}

interface Props<Model> {
  /** Converts XML to a model. */
  readonly endpoint: Endpoint;
  readonly readAnswer: BodyReader<Model>;
  /** The file extensions that the picker offers, separated by commas. */
  readonly accept: string;
  readonly texts: ImportTexts;
  /** Shows an icon below the note, for a note that refers to one. */
  readonly hasAddIcon?: boolean;
  /** Runs before the conversion. A message refuses the file. */
  check?(envelope: ModelEnvelope, file: File, signal: AbortSignal): Promise<string | undefined>;
  /** Opens the model and closes or replaces the dialog. A message refuses the model, and the dialog shows it. */
  onImport(model: Model): string | undefined;
  onClose(): void;
}

/** Lets the user pick or drop an XML file, and has it converted. A stopped import changes nothing. */
export function ImportDialog<Model>(props: Props<Model>) {
  const { accept, texts, onImport, onClose } = props;
  const request = useRef<AbortController>(undefined);
  const [file, setFile] = useState<File>();
  const [error, setError] = useState<string>();
  useEffect(() => () => request.current?.abort(), []);

  const stop = () => {
    request.current?.abort();
    setFile(undefined);
  };
  /** Of several dropped files, the first usable one is imported. */
  const start = async (files: FileList | null) => {
    request.current = new AbortController();
    const { signal } = request.current;
    for (const [index, chosen] of givenFiles(files).entries()) {
      setFile(chosen);
      if (index === 0) setError(undefined);
      const outcome = await convert(chosen, props, signal);
      if (signal.aborted) return;
      const refusal = outcome.ok ? onImport(outcome.data) : outcome.reason;
      setFile(undefined);
      setError(refusal);
      if (refusal === undefined) return;
    }
  };

  return (
    <Dialog
      title={texts.title}
      className="import-process-form"
      closeLabel={texts.close}
      onClose={file ? stop : onClose}
    >
      <div className="import-process drag-drop drag-drop-div">
        {file ? (
          <>
            <Icon name="spinner" />
            <p role="status">Opening {file.name}</p>
            <button type="button" className="btn btn-secondary" onClick={stop}>
              Stop
            </button>
          </>
        ) : (
          <>
            <Icon name="action_import" />
            <p className="drag-drop-content">{texts.prompt}</p>
            <p className="field-note import-description">{texts.note}</p>
            {props.hasAddIcon && <Icon name="config_add" className="import-add" />}
            {/* The invisible input covers the area, so it receives clicks and drops. */}
            <input
              type="file"
              className="add-file"
              aria-label={texts.fileLabel}
              accept={accept}
              onChange={({ currentTarget }) => start(currentTarget.files)}
              onDragOver={(event) => event.preventDefault()}
              onDrop={(event) => {
                event.preventDefault();
                event.stopPropagation();
                void start(event.dataTransfer.files);
              }}
            />
          </>
        )}
      </div>
      <div
        className={classNames(
          "error-footer modeler-processes-error",
          error === undefined && "hide-footer displayNone",
        )}
      >
        {error !== undefined && (
          <ErrorBanner text={(texts.errorHeading ?? "") + error} className="import-errors" />
        )}
      </div>
    </Dialog>
  );
}

async function convert<Model>(
  file: File,
  { endpoint, readAnswer, check }: Props<Model>,
  signal: AbortSignal,
): Promise<Result<Model>> {
  const modelContent = await fileToBase64(file);
  if (modelContent === undefined) return failure(`${file.name} can't be read.`);
  const envelope: ModelEnvelope = { modelType: "xml", modelContent };
  const refusal = await check?.(envelope, file, signal);
  return refusal === undefined ? postModel(endpoint, envelope, readAnswer, signal) : failure(refusal);
}
