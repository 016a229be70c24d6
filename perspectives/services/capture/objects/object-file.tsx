/** What the panels share that run a capture service on a file of the library. */
import { Box } from "@mui/material";
import { type ReactNode, useState } from "react";
import { failure, type Result } from "#base/result";
import { type ContentObject, readMeantVersion } from "#content/objects";
import type { ObjectPanelProps } from "#content/panels";
import { readObjectContent } from "#content/transfers";
import { captureFileTypes, type FileReference } from "#perspectives/services/clients/capture";
import { FormScreen, OpenedBar, Tag } from "#shell/widgets";
import type { JobContext } from "../upload/job.tsx";
import { SessionFiles, uploadFiles } from "../upload/upload-files.ts";

export interface PanelProps extends ObjectPanelProps {
  onClose(): void;
}

export const ObjectScreen = ({
  object,
  onClose,
  tag,
  children,
}: PanelProps & { tag: string; children: ReactNode }) => (
  <Box sx={{ display: "flex", flexDirection: "column", flex: 1, minWidth: 0 }}>
    <OpenedBar listName="Library" name={object.name} tags={<Tag>{tag}</Tag>} onClose={onClose} />
    <FormScreen>{children}</FormScreen>
  </Box>
);

/**
 * Gives a function that runs a service on a copy of the object's content in the capture session. The copy serves until
 * the object has another version.
 */
export function useSessionCopy(object: ContentObject) {
  const [copies] = useState(() => new Map<string, SessionFiles>());
  return async <Data,>(context: JobContext, work: (files: FileReference[]) => Promise<Result<Data>>) => {
    const version = await readMeantVersion(object);
    if (!version) return failure(`${object.name} can't be read.`);
    const copy = copies.get(version.id) ?? new SessionFiles();
    copies.set(version.id, copy);
    return copy.use(() => copyToSession(version, context), work);
  };
}

async function copyToSession(object: ContentObject, context: JobContext) {
  const { name, mime_type } = object;
  // The name of an object needn't have an extension.
  const names = [name, `${name}.${mime_type.split("/")[1]}`];
  const fileName = names.find((each) => captureFileTypes(each).ok) ?? name;
  const types = captureFileTypes(fileName);
  if (!types.ok) return types;
  const onProgress = (percent: number) => context.report(`Downloading ${name}`, percent);
  onProgress(0);
  const content = await readObjectContent(object, context.options.signal, onProgress);
  return content.ok ? uploadFiles([new File([content.data], fileName)], context) : content;
}
