import { Tag } from "#shell/widgets";

/** The status of a form's version, in any letter case. */
export const StatusTag = ({ status = "" }: { status?: string }) =>
  status.toUpperCase() === "PUBLISHED" ? <Tag tone="done">Published</Tag> : <Tag>Draft</Tag>;
