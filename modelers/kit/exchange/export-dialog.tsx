import { useMemo, useState } from "react";
import { saveFile } from "#base/file";
import { Dialog } from "../controls/dialog.tsx";
import { TabStrip } from "../controls/tab-strip.tsx";
import { useLoad } from "../use-load.ts";
import { copyText } from "./clipboard.ts";
import { LoadStatus } from "./load-status.tsx";
import { type Endpoint, postModel, readXmlDocument } from "./model-services.ts";
import { TextView } from "./text-view.tsx";

type Format = "json" | "xml";

export interface ExportTexts {
  readonly title: string;
  readonly tabs: Readonly<Record<Format, string>>;
  readonly copy: Readonly<Record<Format, string>>;
  readonly download: string;
  readonly loading: string;
  readonly failed: string;
}

interface Props {
  readonly model: object;
  /** Converts the model to XML. */
  readonly endpoint: Endpoint;
  readonly fileName: string;
  readonly texts: ExportTexts;
  onClose(): void;
}

/** Shows a model as JSON and as XML, to copy or to download. The XML is copied in Base64. */
export function ExportDialog({ model, endpoint, fileName, texts, onClose }: Props) {
  const json = useMemo(() => JSON.stringify(model, null, 2), [model]);
  const [format, setFormat] = useState<Format>("json");
  const [copied, setCopied] = useState<Partial<Record<Format, boolean>>>({});
  const conversion = useLoad(
    (signal) => postModel(endpoint, { modelType: "json", modelContent: model }, readXmlDocument, signal),
    [model],
  );
  const xml = conversion.status === "ready" ? conversion.data : undefined;
  const download = () => {
    if (xml) saveFile(fileName, xml.text, "text/xml;charset=utf-8");
    onClose();
  };
  const copyButton = (id: string, text: string) => (
    <button
      type="button"
      id={id}
      className="btn btn-secondary"
      disabled={copied[format]}
      onClick={() => setCopied({ ...copied, [format]: copyText(text) })}
    >
      {copied[format] ? "Copied" : texts.copy[format]}
    </button>
  );
  const tabs = (["json", "xml"] as const).map((id) => ({ id, title: texts.tabs[id] }));
  return (
    <Dialog
      title={texts.title}
      action={texts.download}
      isActionDisabled={!xml}
      onAction={download}
      onClose={onClose}
    >
      <div className="exportModel">
        <TabStrip<Format> tabs={tabs} active={format} label="Formats" onChange={setFormat} />
        {format === "json" ? (
          <>
            <TextView id="json" text={json} />
            {copyButton("copyToClopboardJson", json)}
          </>
        ) : xml ? (
          <>
            <TextView id="xml" text={xml.text} />
            {copyButton("copyToClopboardXML", xml.base64)}
          </>
        ) : (
          <LoadStatus load={conversion} loadingText={texts.loading} failedText={texts.failed} />
        )}
        <input id="xmlEnconded" hidden readOnly value={xml?.base64 ?? ""} />
      </div>
    </Dialog>
  );
}
