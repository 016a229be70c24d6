/*
 * Lets the user choose a file, has it converted and puts the result in place of the model. A set
 * `file` means that an import is running and switches the view from the chooser to the progress.
 * Each attempt has its own abort controller, and the ref holds the latest one for stopping. A
 * failure brings the chooser back with its reason below.
 */
import { CircleNotchIcon, FolderOpenIcon } from "@phosphor-icons/react";
import { useEffect, useRef, useState } from "react";
import { Dialog } from "../controls/dialog.tsx";
import { useModeler } from "../view/modeler-context.ts";
import { importFile } from "./import-file.ts";

/** Opens a document of another tool in place of the model. */
export function ImportDialog() {
  const modeler = useModeler();
  const { language, endings } = modeler.kind.documents;
  const work = useRef<AbortController | undefined>(undefined);
  const [file, setFile] = useState<File>();
  const [problem, setProblem] = useState<string>();
  // Reads the ref only when the dialog goes away, so it ends the attempt running then.
  useEffect(() => () => work.current?.abort(), []);

  const stop = () => {
    work.current?.abort();
    setFile(undefined);
  };
  const open = async (chosen: File) => {
    const end = new AbortController();
    work.current = end;
    setFile(chosen);
    setProblem(undefined);
    const outcome = await importFile(chosen, modeler.endpoints, end.signal);
    // A stopped import must not replace the model or touch the state. The check uses this
    // attempt's own controller, since the ref may already hold that of a later file.
    if (end.signal.aborted) return;
    // `replace` runs only if the import reported no problem, and its own refusal is shown in the
    // same place.
    const failure = outcome.problem ?? modeler.replace(outcome.value);
    if (failure === undefined) return modeler.closeDialog();
    setFile(undefined);
    setProblem(failure);
  };

  // While a file is being opened, closing only stops that and returns to the chooser; closing
  // again leaves the dialog.
  return (
    <Dialog title="Import a model" onClose={file ? stop : () => modeler.closeDialog()}>
      <div className="import-process">
        {file ? (
          <>
            <CircleNotchIcon size={40} className="busy" />
            <p role="status">Opening {file.name}</p>
            <button type="button" className="btn btn-secondary" onClick={stop}>
              Stop
            </button>
          </>
        ) : (
          <>
            <FolderOpenIcon size={40} />
            <p>Choose a {language} file, or drop it here</p>
            <p className="field-note">Its model takes the place of the present one. This can't be undone.</p>
            {/* It covers all of this, so the browser itself takes clicks and drops. */}
            <input
              type="file"
              aria-label={`${language} file`}
              accept={endings}
              onChange={({ currentTarget: { files } }) => files?.[0] && open(files[0])}
            />
          </>
        )}
      </div>
      {problem !== undefined && (
        <div className="service-problem" role="alert">
          <p>{problem}</p>
        </div>
      )}
    </Dialog>
  );
}
