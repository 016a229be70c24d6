import { type ContentObject, contentChanged, fetchObject, objectPath } from "#content/objects";
import { type Load, useLoad } from "#shell/widgets";
import { readOnce } from "../../browser/read-once.ts";

/**
 * An object with all its values, which a list row may lack. It is read again whenever the row shows a change. If somebody
 * has added a version since the row was listed, the open lists reload, so that the next action is for that.
 */
export const useWholeObject = (row: ContentObject, path = objectPath(row)): Load<ContentObject> =>
  useLoad(
    path,
    async (signal) => {
      const read = () => fetchObject(path, { signal, isAction: true, quiet: true });
      const whole = await readOnce("details", path, read);
      if (whole.ok && row.latest && !whole.data.latest) contentChanged();
      return whole;
    },
    `${row.update_time} ${row.lock_time}`,
  );
