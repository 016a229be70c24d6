/*
 * Shows the access lists as a count of grants and edits them in a popup. `read` splits the stored
 * lists into one draft list for each type, and `write` merges them back into the stored value. It
 * first looks for grants without a role, then for lists that nobody administers, and either
 * problem refuses the save with a draft that shows where it is.
 */
import { inPopup, type PropertyEditor, type PropertyEntry } from "#modelers/frame";
import { countedAs, displayValue } from "#modelers/values";
import {
  countGrants,
  grantsOf,
  isAdministered,
  type ListType,
  listTypes,
  nameOf,
  readLists,
  roleOf,
  withGrants,
} from "./access-lists.ts";
import { type AccessDraft, AccessListsForm } from "./access-lists-form.tsx";

const accessOf = ({ config }: PropertyEntry) => config.accessType ?? "userAccess";

/** Who may use the model and its instances. */
export const aclPermissions: PropertyEditor = {
  type: "acl-permissions",
  display: (value) => {
    const lists = readLists(value);
    if (!lists) return displayValue(value);
    const count = countGrants(lists);
    return count > 0 ? countedAs(count, "grant") : undefined;
  },
  edit: inPopup<AccessDraft>({
    size: "large",
    read(value, entry) {
      const lists = readLists(value);
      const edited = (type: ListType) => {
        const items = grantsOf(lists ?? [], type, accessOf(entry));
        return { items, selected: items.length > 0 ? 0 : -1 };
      };
      return lists && { shown: "model", model: edited("model"), instance: edited("instance") };
    },
    write(draft, entry) {
      for (const shown of listTypes) {
        const { items } = draft[shown];
        // -1 when all grants have a role. The slice below then starts at the last item, so the
        // sign has to be checked too.
        const selected = items.findIndex((grant) => roleOf(grant) === "");
        const [grant] = items.slice(selected);
        if (selected < 0 || !grant) continue;
        return {
          problem: `Choose a role for ${nameOf(grant)}.`,
          draft: { ...draft, shown, [shown]: { items, selected } },
        };
      }
      // Merging into the stored lists keeps the other half and the members that the form doesn't
      // know.
      const stored = readLists(entry.value) ?? [];
      const lists = withGrants(stored, accessOf(entry), {
        model: draft.model.items,
        instance: draft.instance.items,
      });
      const orphan = lists.find((list) => !isAdministered(list));
      if (orphan) {
        return {
          problem: "Each access list needs someone with the role administer.",
          draft: { ...draft, shown: orphan.type as ListType },
        };
      }
      // With no grants left, stored lists become an empty list; if there were none, the value
      // stays as it was.
      if (countGrants(lists) > 0) return { value: lists };
      return { value: stored.length > 0 ? [] : entry.value };
    },
    Form: AccessListsForm,
  }),
};
