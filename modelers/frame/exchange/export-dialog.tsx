/*
 * Shows one snapshot of the model as JSON and as the XML that a service makes of it, to copy or
 * download. The JSON text, the conversion and the file name all come from that snapshot, so they
 * agree with each other. The conversion doesn't depend on the open tab, since the download button
 * needs its result on both.
 */
import { useState } from "react";
import { saveFile } from "#base/file";
import { readRecord, readText } from "#base/json";
import type { DiagramJson } from "#diagram/shapes";
import { storedValue } from "#modelers/values";
import { Dialog } from "../controls/dialog.tsx";
import { TabStrip } from "../controls/tab-strip.tsx";
import { useModeler } from "../view/modeler-context.ts";
import { CopyButton } from "./copy-button.tsx";
import { convertToXml } from "./model-services.ts";
import { ServiceState } from "./service-state.tsx";
import { TextView } from "./text-view.tsx";
import { useAnswer } from "./use-answer.ts";

type Format = "json" | "xml";

const tabs: readonly { readonly id: Format; readonly title: string }[] = [
  { id: "json", title: "JSON" },
  { id: "xml", title: "XML" },
];

/** Shows the model as it is stored and as other tools read it. */
export function ExportDialog() {
  const modeler = useModeler();
  // The initializer runs for the first render only, so `useAnswer` gets the same object each time.
  // Reading the model anew on each render would hand it a different one.
  const [model] = useState(() => exportedModel(modeler.toJson() ?? {}));
  const [json] = useState(() => JSON.stringify(model, null, 2));
  const [tab, setTab] = useState<Format>("json");
  const { outcome, retry } = useAnswer(convertToXml, model);
  // Empty while the answer is awaited and also after a failure. Both keep the download off and let
  // the XML tab show the state of the service instead.
  const xml = outcome?.problem === undefined ? outcome?.value : undefined;
  const download = () => {
    if (xml) saveFile(fileName(model), xml.text, "text/xml;charset=utf-8");
    modeler.closeDialog();
  };
  return (
    <Dialog
      title={`Export ${readText(model.properties?.name) || "the model"}`}
      action="Download XML"
      isActionOff={!xml}
      onAction={download}
      onClose={() => modeler.closeDialog()}
    >
      <div className="exportModel">
        <TabStrip<Format> tabs={tabs} active={tab} label="Formats" onOpen={setTab} />
        {tab === "json" ? (
          <>
            <TextView id="json" text={json} />
            <CopyButton id="copyToClopboardJson" label="Copy" text={json} />
          </>
        ) : xml ? (
          <>
            <TextView id="xml" text={xml.text} />
            <CopyButton id="copyToClopboardXML" label="Copy as Base64" text={xml.base64} />
          </>
        ) : (
          <ServiceState task="converted" problem={outcome?.problem} onRetry={retry} />
        )}
      </div>
    </Dialog>
  );
}

/** Services know the namespace by its id, where the model may hold all that the host says of it. */
function exportedModel(model: DiagramJson): DiagramJson {
  // A namespace stored as `{ id: "a", name: "b" }` leaves as "a". The copy keeps the record in the
  // object that was passed in.
  const { id } = readRecord(storedValue(model.properties?.process_namespace));
  return id === undefined ? model : { ...model, properties: { ...model.properties, process_namespace: id } };
}

const fileName = ({ properties }: DiagramJson) =>
  `${readText(properties?.name).replaceAll(" ", "")}.bpmn20.xml`;
