import { Box } from "@mui/material";
import { useState } from "react";
import { mapResult } from "#base/result";
import { documentEditorUrl, EditorFrame } from "#content/document-editor";
import { tokens } from "#shell/theme";
import { confirmLeave, LoadedChoice, useLoad } from "#shell/widgets";
import { loadResources } from "./resources.ts";

async function loadChoices(signal: AbortSignal) {
  const scope = { justComms: true, latestVersion: true };
  const query = {
    page: 0,
    rowsPerPage: Number.MAX_SAFE_INTEGER,
    sort: "name",
    order: "asc",
    filters: [],
    scope,
    signal,
  } as const;
  return mapResult(await loadResources(query), ({ rows }) =>
    rows.map(({ id, name }) => ({ val: id, label: name })),
  );
}

/** The document editor on the whole screen. The desktop app doesn't offer it. */
export default function EditorScreen() {
  return window.DesktopBridge ? (
    <Box sx={{ p: 4 }}>This is an experimental feature.</Box>
  ) : (
    <ChosenDocument />
  );
}

function ChosenDocument() {
  const communications = useLoad("communications", loadChoices);
  const [id, setId] = useState("");
  return (
    <Box sx={{ display: "flex", flexDirection: "column", flex: 1, gap: 3, p: 4, minWidth: 0 }}>
      <Box sx={{ maxWidth: tokens.width.field }}>
        <LoadedChoice
          aria-label="Communication"
          load={communications}
          placeholder="Choose a communication"
          value={id}
          onChange={(chosen) => confirmLeave(() => setId(chosen))}
        />
      </Box>
      {id && <EditorFrame url={documentEditorUrl(id)} />}
    </Box>
  );
}
