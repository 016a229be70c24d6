import { IconButton, Menu, MenuItem, Tooltip } from "@mui/material";
import { CheckIcon, CopyIcon } from "@phosphor-icons/react";
import { useState } from "react";
import type { ApiCallRecord } from "#shell/net";
import { useCopy } from "#shell/widgets";
import { canHaveBody, type Draft } from "./draft.ts";
import { addressOf, callMarkdown, curlCommand, fetchCode, scriptCode } from "./exports/call-code.ts";
import { type Upload, uploadOf } from "./exports/upload.ts";
import { toSend } from "./run-again.ts";

const forms: { label: string; text(call: Draft, record: ApiCallRecord, upload?: Upload): string }[] = [
  { label: "Copy address", text: addressOf },
  { label: "Copy as cURL (bash)", text: (call, _, upload) => curlCommand(call, upload) },
  { label: "Copy as JavaScript", text: (call, _, upload) => fetchCode(call, upload) },
  { label: "Copy as Markdown", text: callMarkdown },
];

/** Copies a call as its address or as runnable code. */
export function CopyCallButton({ record, draft }: { record: ApiCallRecord; draft: Draft }) {
  const [menuAt, setMenuAt] = useState<HTMLElement | null>(null);
  const clipboard = useCopy();

  const copy = async (form: (typeof forms)[number]) => {
    setMenuAt(null);
    const call = toSend(record, draft);
    const upload = canHaveBody(call) ? await uploadOf(record) : undefined;
    await clipboard.copy(form.text(call, record, upload));
  };
  return (
    <>
      <Tooltip title={record.isJSApi ? "Copy as code" : "Copy"}>
        <IconButton
          aria-label={record.isJSApi ? "Copy as code" : "Copy"}
          aria-haspopup={record.isJSApi ? undefined : "menu"}
          onClick={(event) =>
            record.isJSApi ? void clipboard.copy(scriptCode(record)) : setMenuAt(event.currentTarget)
          }
        >
          {clipboard.copied ? <CheckIcon /> : <CopyIcon />}
        </IconButton>
      </Tooltip>
      <Menu anchorEl={menuAt} open={menuAt !== null} onClose={() => setMenuAt(null)}>
        {forms.map((form) => (
          <MenuItem key={form.label} onClick={() => void copy(form)}>
            {form.label}
          </MenuItem>
        ))}
      </Menu>
    </>
  );
}
