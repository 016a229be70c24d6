import { IconButton, Tooltip } from "@mui/material";
import { PushPinIcon } from "@phosphor-icons/react";
import { type ApiCallRecord, setPinned } from "#shell/net";

/** Pinned calls are listed first and are exempt from the limit. */
export const PinButton = ({ record: { id, isPinned } }: { record: ApiCallRecord }) => (
  <Tooltip title={isPinned ? "Unpin" : "Pin"}>
    <IconButton
      aria-label="Pin"
      aria-pressed={isPinned}
      onClick={() => setPinned(id, !isPinned)}
      sx={isPinned ? { bgcolor: "hereSoft", color: "here" } : undefined}
    >
      <PushPinIcon />
    </IconButton>
  </Tooltip>
);
