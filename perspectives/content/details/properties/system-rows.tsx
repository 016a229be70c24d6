/*
 * Shows the fixed properties of an object as rows of name and value, with extra rows for a file
 * and for a lock. Two helpers turn the object into plain pairs of text, and the component renders
 * these in order, so another property needs just another pair.
 */
import { LockSimpleIcon } from "@phosphor-icons/react";
import { formatDateTimes } from "#base/date";
import { type ContentObject, principalName } from "#content/objects";
import { divider, NameValueRow, nameWidth, Tag } from "#shell/widgets";

/**
 * A pair named `divider` separates groups. Its second text, such as "people", keeps the row's key
 * unique, because keys are joined from name and value.
 */
const systemRows = (object: ContentObject): [name: string, value: string][] => [
  ["Category", object.category],
  ["Type", object.type],
  [divider, "people"],
  ["Created by", principalName(object.created_by)],
  ["Created", formatDateTimes(object.create_time, false)],
  ["Owner", principalName(object.owner)],
  ["Updated", formatDateTimes(object.update_time, false)],
  ["Updated by", principalName(object.updated_by)],
];

/**
 * A missing size becomes an empty text. Otherwise digits are grouped by the browser's locale, so
 * 1234567 may read 1,234,567.
 */
const fileRows = ({
  version_no,
  mime_type,
  content_size,
}: ContentObject): [name: string, value: string][] => [
  [divider, "content"],
  ["Version no", version_no],
  ["Mime type", mime_type],
  ["Content size", content_size?.toLocaleString(undefined, { maximumFractionDigits: 0 }) ?? ""],
];

/** The system properties of an object, and its lock. */
export function SystemRows({ object }: { object: ContentObject }) {
  // `lock_time` alone decides whether the lock rows appear; without an owner the tag holds just
  // its icon.
  const { category, lock_time, lock_owner } = object;
  const rows = [...systemRows(object), ...(category === "file" ? fileRows(object) : [])];
  return (
    <>
      {rows.map(([name, value]) => (
        <NameValueRow
          key={name + value}
          inName={name}
          inValue={name === "Type" ? <code>{value}</code> : value}
          inMinWidth={nameWidth}
        />
      ))}
      {lock_time && (
        <>
          <NameValueRow inName={divider} />
          <NameValueRow
            inName="Locked at"
            inValue={formatDateTimes(lock_time, false)}
            inMinWidth={nameWidth}
          />
          <NameValueRow
            inName="Locked by"
            inMinWidth={nameWidth}
            inValue={
              <Tag tone="warn">
                <LockSimpleIcon size={14} />
                {lock_owner && principalName(lock_owner)}
              </Tag>
            }
          />
        </>
      )}
    </>
  );
}
