import { Box, Typography } from "@mui/material";
import { formatDateTimes } from "#base/date";
import { type ContentObject, principalName } from "#perspectives/content/objects";
import { cellText } from "#shell/widgets";
import type { DetailsTabProps } from "../details-tab.ts";
import { dividerName, NameValueRow } from "../name-value-row.tsx";

const nameWidth = 96;

/** What the service keeps about every object. */
function systemRows(object: ContentObject): [name: string, value: string][] {
  const rows: [string, string][] = [
    ["Category", object.category],
    ["Type", object.type],
    [dividerName, "owner"],
    ["Created by", principalName(object.created_by)],
    ["Created", formatDateTimes(object.create_time, false)],
    ["Owner", principalName(object.owner)],
    ["Updated", formatDateTimes(object.update_time, false)],
    ["Updated by", principalName(object.updated_by)],
  ];
  if (object.category === "file") {
    rows.push(
      [dividerName, "content"],
      ["Version no", object.version_no],
      ["Mime type", object.mime_type],
      ["Content size", object.content_size?.toLocaleString() ?? ""],
    );
  }
  if (object.lock_owner) {
    rows.push(
      [dividerName, "lock"],
      ["Locked at", formatDateTimes(object.lock_time, false)],
      ["Locked by", principalName(object.lock_owner)],
    );
  }
  return rows;
}

/** The properties of an object, to read. */
export default function Properties({ object }: DetailsTabProps) {
  const attributes = Object.keys(object.properties);
  return (
    <Box component="dl" sx={{ m: 0 }}>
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
