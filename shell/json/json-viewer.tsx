import { Typography } from "@mui/material";
import { useEffect, useState } from "react";
import { flushSync } from "react-dom";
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
  const isPrinted = useIsPrinted();
  if (!jsonValue) return <Typography sx={{ color: "faint" }}>No JSON loaded</Typography>;
  if (displayType === "static" || jsonSimple || !isContainer(jsonValue))
    return <JsonText value={jsonValue} />;
  return (
    <>
      {/* The tree cuts long texts, and draws only the rows in view. */}
      {isPrinted && <JsonText value={jsonValue} />}
      <JsonTree
        value={jsonValue}
        allowCopy={allowCopy !== false}
        maxWidth={maxWidth ?? 150}
        showSize={showSize !== false}
        found={found}
      />
    </>
  );
}

function useIsPrinted(): boolean {
  const [isPrinted, setPrinted] = useState(false);
  useEffect(() => {
    const end = new AbortController();
    const print = ({ type }: Event) => flushSync(() => setPrinted(type === "beforeprint"));
    for (const type of ["beforeprint", "afterprint"]) window.addEventListener(type, print, end);
    return () => end.abort();
  }, []);
  return isPrinted;
}
