import { Box } from "@mui/material";
import type { ObjectPanelProps } from "#content/panels";
import { OpenedBar, Tag } from "#shell/widgets";
import { SignatureRequestPanel } from "./signature-request-panel.tsx";

/** The signature of an object, over the library. */
export default function ObjectPanel({ object, onClose }: ObjectPanelProps & { onClose(): void }) {
  return (
    <Box sx={{ display: "flex", flexDirection: "column", flex: 1, minWidth: 0 }}>
      <OpenedBar listName="Library" name={object.name} tags={<Tag>Signature</Tag>} onClose={onClose} />
      <SignatureRequestPanel key={object.id} object={object} />
    </Box>
  );
}
