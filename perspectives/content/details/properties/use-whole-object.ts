import { type ContentObject, fetchObject, objectPath } from "#content/objects";
import { type Load, useLoad } from "#shell/widgets";
import { readOnce } from "../../browser/read-once.ts";

/** An object with all its values, which a list row may lack. It is read again whenever the row shows a change. */
export const useWholeObject = (row: ContentObject, path = objectPath(row)): Load<ContentObject> =>
  useLoad(
    path,
    (signal) => readOnce("details", path, () => fetchObject(path, { signal, isAction: true, quiet: true })),
    `${row.update_time} ${row.lock_time}`,
  );
