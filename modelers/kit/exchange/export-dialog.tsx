/*
 * Shows a model in two formats and lets the user take it away. The JSON is made locally, while the
 * XML comes from a conversion request that starts with the dialog, whichever tab is open. What the
 * user types is kept per format and takes precedence over both sources, so the view, the copy
 * button and the download all work on the same text.
 */
import { useMemo, useState } from "react";
import { saveFile, textToBase64 } from "#base/file";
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
  readonly tabLabels?: Readonly<Record<Format, string>>;
  readonly copyTooltips?: Readonly<Record<Format, string>>;
  readonly download: string;
  readonly loading: string;
  readonly failed: string;
  readonly close?: string;
}

/**
 * `model` is what gets converted, even if `payload` is what the JSON tab shows.
 */
interface Props {
  readonly model: object;
  /** Shown as JSON in place of `model`. */
  readonly payload?: object | undefined;
  /** Converts the model to XML. */
  readonly endpoint: Endpoint;
  readonly fileName: string;
  readonly texts: ExportTexts;
  /**
   * Shows the texts in fields with these accessible names. Copy and download take what a field holds, so only
   * the XML tab offers the download, which leaves the dialog open.
   */
  readonly editableAs?: Readonly<Record<Format, string>>;
  /**
   * Also called after a download, unless the texts are editable.
   */
  onClose(): void;
}

/** Shows a model as JSON and as XML, to copy or to download. The XML is copied in Base64. */
export function ExportDialog(props: Props) {
  const { model, payload = model, endpoint, fileName, texts, editableAs, onClose } = props;
  const json = useMemo(() => JSON.stringify(payload, null, 2), [payload]);
  const [format, setFormat] = useState<Format>("json");
  // Holds what `copyText` returned. A refused copy stores false, so the button stays enabled for
  // another try.
  const [copied, setCopied] = useState<Partial<Record<Format, boolean>>>({});
  const [edited, setEdited] = useState<Partial<Record<Format, string>>>({});
  // Sends the model itself; edits in the JSON field don't reach the service.
  const conversion = useLoad(
    (signal) => postModel(endpoint, { modelType: "json", modelContent: model }, readXmlDocument, signal),
    [model],
  );
  const converted = conversion.status === "ready" ? conversion.data : undefined;
  // Compares with `undefined` because a field that the user has emptied is still an edit. The
  // Base64 form is derived again from the edited text, so that copying matches what the field
  // shows.
  const xml = edited.xml === undefined ? converted : { text: edited.xml, base64: textToBase64(edited.xml) };
  // With editable texts, the button appears on the XML tab alone and goes away if the conversion
  // fails. While the conversion runs it is shown but disabled, since `xml` is still undefined.
  const offersDownload = !editableAs || (format === "xml" && conversion.status !== "failed");
  const download = () => {
    if (xml) saveFile(fileName, xml.text, "text/xml;charset=utf-8");
    if (!editableAs) onClose();
  };
  // Editable texts may change after a copy, so switching tabs makes both copy buttons usable
  // again.
  const showFormat = (next: Format) => {
    setFormat(next);
    if (editableAs) setCopied({});
  };
  // The key gives each tab a textarea of its own; otherwise React would reuse one element, with
  // its scroll position, for both. The XML field is read-only while it holds the loading text, so
  // that text can't become an edit.
  const textView = (text: string) =>
    editableAs ? (
      <textarea
        key={format}
        id={format}
        className="form-control code exportData"
        aria-label={editableAs[format]}
        spellCheck={false}
        wrap="off"
        value={text}
        readOnly={format === "xml" && !xml}
        onChange={({ target }) => setEdited({ ...edited, [format]: target.value })}
      />
    ) : (
      <TextView id={format} text={text} />
    );
  // The text to copy may differ from the one shown: the XML tab passes the Base64 form.
  const copyButton = (id: string, text: string) => (
    <button
      type="button"
      id={id}
      className="btn btn-secondary"
      title={texts.copyTooltips?.[format]}
      disabled={copied[format]}
      onClick={() => setCopied({ ...copied, [format]: copyText(text) })}
    >
      {copied[format] ? "Copied" : texts.copy[format]}
    </button>
  );
  const tabs = (["json", "xml"] as const).map((id) => ({
    id,
    title: texts.tabs[id],
    label: texts.tabLabels?.[id],
  }));
  return (
    <Dialog
      title={texts.title}
      action={offersDownload ? texts.download : undefined}
      closeLabel={texts.close ?? "Cancel"}
      isActionDisabled={!xml}
      onAction={download}
      onClose={onClose}
    >
      <div className="exportModel tabs-wrapper item-wrapper">
        <TabStrip<Format> tabs={tabs} active={format} label="Formats" onChange={showFormat} />
        {format === "json" ? (
          <>
            {textView(edited.json ?? json)}
            {copyButton("copyToClopboardJson", edited.json ?? json)}
          </>
        ) : xml ? (
          <>
            {textView(xml.text)}
            {copyButton("copyToClopboardXML", xml.base64)}
          </>
        ) : editableAs && conversion.status === "loading" ? (
          textView(texts.loading)
        ) : (
          <LoadStatus load={conversion} loadingText={texts.loading} failedText={texts.failed} />
        )}
        <input id="xmlEnconded" hidden readOnly value={xml?.base64 ?? ""} />
      </div>
    </Dialog>
  );
}
