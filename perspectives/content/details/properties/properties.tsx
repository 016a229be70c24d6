import { Box, Typography } from "@mui/material";
import { formatDateTimes } from "#base/date";
import { type ContentObject, principalName } from "#perspectives/content/objects";
import { cellText, divider, NameValueRow } from "#shell/widgets";
import type { DetailsTabProps } from "../details-tab.ts";

const nameWidth = 96;

/** What the service keeps about every object. */
function systemRows(object: ContentObject): [name: string, value: string][] {
  const rows: [string, string][] = [
    ["Category", object.category],
    ["Type", object.type],
    [divider, "owner"],
    ["Created by", principalName(object.created_by)],
    ["Created", formatDateTimes(object.create_time, false)],
    ["Owner", principalName(object.owner)],
    ["Updated", formatDateTimes(object.update_time, false)],
    ["Updated by", principalName(object.updated_by)],
  ];
  if (object.category === "file") {
    rows.push(
      [divider, "content"],
      ["Version no", object.version_no],
      ["Mime type", object.mime_type],
      ["Content size", object.content_size?.toLocaleString() ?? ""],
    );
  }
  if (object.lock_owner) {
    rows.push(
      [divider, "lock"],
      ["Locked at", formatDateTimes(object.lock_time, false)],
      ["Locked by", principalName(object.lock_owner)],
    );
  }
  return rows;
}

/** The properties of an object, to read. */
export default function Properties({ object, wide }: DetailsTabProps) {
  const attributes = Object.keys(object.properties);
  return (
    <Box sx={wide ? { p: 4 } : undefined}>
      {systemRows(object).map(([name, value]) => (
        <NameValueRow key={name + value} inName={name} inValue={value} inMinWidth={nameWidth} />
      ))}
      {attributes.length > 0 && (
        <Typography variant="h3" sx={{ mt: 4, mb: 1 }}>
          Attributes
        </Typography>
      )}
      {attributes.map((id) => (
        <NameValueRow
          key={id}
          inName={id}
          inValue={cellText(object.properties, { id, label: id })}
          inMinWidth={nameWidth}
        />
      ))}
    </Box>
  );
}
