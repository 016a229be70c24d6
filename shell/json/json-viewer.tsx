import { Typography } from "@mui/material";
import { useAppContext } from "#shell/context";
import { JsonText } from "./json-text.tsx";
import { JsonTree } from "./json-tree.tsx";
import { isContainer, type Path } from "./outline.ts";

interface JsonViewerProps {
  jsonValue: unknown;
  /** Offers to copy every node; on unless false. */
  allowCopy?: boolean;
  /** Characters after which strings are cut. */
  maxWidth?: number;
  /** "static" shows plain text in place of the tree. */
  displayType?: string;
  /** Tells how many members objects and lists have; on unless false. */
  showSize?: boolean;
  /** A node to open and bring into view. */
  found?: Path;
}

/** Shows a JSON value of any size. It takes the height that it needs; its container scrolls. */
export function JsonViewer({
  jsonValue,
  allowCopy,
  maxWidth,
  displayType,
  showSize,
  found,
}: JsonViewerProps) {
  const jsonSimple = useAppContext((appCtx) => appCtx.jsonSimple);
  if (!jsonValue) return <Typography sx={{ color: "faint" }}>No JSON loaded</Typography>;
  if (displayType === "static" || jsonSimple || !isContainer(jsonValue))
    return <JsonText value={jsonValue} />;
  return (
    <JsonTree
      value={jsonValue}
      allowCopy={allowCopy !== false}
      maxWidth={maxWidth ?? 150}
      showSize={showSize !== false}
      found={found}
    />
  );
}
