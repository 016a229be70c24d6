/*
 * Reads the barcodes of one library object when the panel opens and shows a section for each. The
 * job copies the content into the capture session, passes the file references to readBarcodes and
 * keeps the answer as one flat record. The barcode count in that record drives the sections, and
 * describeBarcode picks the fields of each by index.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { type JsonRecord, readText } from "#base/json";
import { readBarcodes } from "#perspectives/services/clients/capture";
import { PropertyRows } from "#shell/widgets";
import { JobStatus, useJob } from "../upload/job.tsx";
import { ObjectScreen, type PanelProps, useSessionCopy } from "./object-file.tsx";

/** Reads the barcodes on a file of the library. */
export default function BarcodePanel(props: PanelProps) {
  const [values, setValues] = useState<JsonRecord>();
  const copy = useSessionCopy(props.object);
  const job = useJob();
  const read = () =>
    job
      .run((context) =>
        copy(context, (files) => {
          context.report("Reading the barcodes");
          return readBarcodes(files, context.options);
        }),
      )
      .then((result) => result && setValues(result));
  const onOpen = useEffectEvent(read);
  // The empty dependency list ties the read to opening, not to each render; later reads come from
  // the retry.
  useEffect(() => void onOpen(), []);

  // A count of 3 gives 0, 1, 2; a missing or unreadable count gives an empty list.
  const indexes = [...Array(Number(values?.Barcodes_Count) || 0).keys()];
  return (
    <ObjectScreen {...props} tag="Barcodes">
      <JobStatus job={job} onRetry={read} />
      {values && indexes.length === 0 && <p className="hint">No barcodes were found.</p>}
      {values &&
        indexes.map((index) => (
          <section key={index}>
            <h2>Barcode {index + 1}</h2>
            <PropertyRows values={describeBarcode(values, index)} />
          </section>
        ))}
    </ObjectScreen>
  );
}

function describeBarcode(values: JsonRecord, index: number): Record<string, string> {
  // Keys count from 0, so "Barcode 1" on screen reads Barcode0_Text.
  const fact = (name: string) => readText(values[`Barcode${index}_${name}`]);
  return {
    Text: fact("Text"),
    Type: fact("Type"),
    Confidence: fact("Conf"),
    Position: `${fact("X")}, ${fact("Y")}`,
    Size: `${fact("Width")} × ${fact("Height")}`,
    Orientation: fact("Orientation"),
  };
}
