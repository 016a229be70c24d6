import { IconButton, Menu, MenuItem, Tooltip } from "@mui/material";
import { CheckIcon, CopyIcon } from "@phosphor-icons/react";
import { useState } from "react";
import type { ApiCallRecord } from "#shell/net";
import { useCopy } from "#shell/widgets";
import type { Draft } from "./draft.ts";
import { callMarkdown, curlCommand, fetchCode, scriptCode } from "./exports/call-code.ts";
import { uploadOf } from "./exports/upload.ts";

/** Copies a call as its address or as runnable code. */
export function CopyButton({ record, draft }: { record: ApiCallRecord; draft: Draft }) {
  const [menuAt, setMenuAt] = useState<HTMLElement | null>(null);
  const clipboard = useCopy();

  const copy = (text: string) => {
    setMenuAt(null);
    void clipboard.copy(text);
  };

  const forms = [
    { label: "Copy address", text: () => draft.origin + draft.address },
    { label: "Copy as cURL", text: () => curlCommand(draft, uploadOf(record)) },
    { label: "Copy as JavaScript", text: () => fetchCode(draft, uploadOf(record)) },
    { label: "Copy as Markdown", text: () => callMarkdown(draft, record) },
  ];
  return (
    <>
      <Tooltip title={record.isJSApi ? "Copy as code" : "Copy"}>
        <IconButton
          aria-label={record.isJSApi ? "Copy as code" : "Copy"}
          aria-haspopup={record.isJSApi ? undefined : "menu"}
          onClick={(event) => (record.isJSApi ? copy(scriptCode(record)) : setMenuAt(event.currentTarget))}
        >
          {clipboard.copied ? <CheckIcon /> : <CopyIcon />}
        </IconButton>
      </Tooltip>
      <Menu anchorEl={menuAt} open={menuAt !== null} onClose={() => setMenuAt(null)}>
        {forms.map(({ label, text }) => (
          <MenuItem key={label} onClick={() => copy(text())}>
            {label}
          </MenuItem>
        ))}
      </Menu>
    </>
  );
}
