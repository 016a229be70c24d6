import { readText } from "#base/json";
import { emptied, ids, type TaskChanges, type TaskValues, type VisibilityRule } from "./task-values.ts";

interface Category {
  /** The fields that each operation uses. Choosing it empties all others. */
  readonly operations: ReadonlyMap<string, readonly string[]>;
  /** What is emptied for any other operation: the fields that only the other category uses. */
  readonly foreignFields: readonly string[];
}

const fileFields = ids("fileid filename filedescription filecontent");
const folderFields = ids("folderid foldername folderdescription");
const accessFields = ids("identityid email aclaction permissions");
const allFields = [...fileFields, ...folderFields, ...accessFields, ...ids("parentfolderid aclid")];

const categories = new Map<string, Category>([
  [
    "file",
    {
      operations: new Map([
        ["GET", ids("fileid")],
        ["GET_CONTENT", ids("fileid")],
        ["CREATE", ids("filename filedescription filecontent parentfolderid aclid")],
        ["UPDATE", ids("fileid filename filedescription aclid")],
        ["DELETE", ids("fileid")],
      ]),
      foreignFields: folderFields,
    },
  ],
  [
    "folder",
    {
      operations: new Map([
        ["GET", ids("folderid")],
        ["GET_CONTENT", ids("folderid")],
        ["CREATE", ids("foldername folderdescription parentfolderid aclid")],
        ["UPDATE", ids("folderid foldername folderdescription aclid")],
        ["DELETE", ids("folderid")],
      ]),
      foreignFields: [...fileFields, ...accessFields],
    },
  ],
]);

/**
 * Only files have access fields. UPDATE_ACL shows them, and keeps the values of the other file fields. For a folder it
 * shows the fields of UPDATE.
 */
const fileAclFields = [...ids("fileid"), ...accessFields];

export const isContentFieldVisible: VisibilityRule = (id, values) =>
  allFields.includes(id) ? shownFields(values).includes(id) : undefined;

/** What else changes when the category or the operation is chosen. `values` holds the choice already. */
export function contentChanges(values: TaskValues): TaskChanges {
  const { category, operation } = choiceOf(values);
  const rules = categories.get(category);
  if (!rules) return {};
  const used = rules.operations.get(operation);
  return emptied(used ? allFields.filter((id) => !used.includes(id)) : rules.foreignFields);
}

function shownFields(values: TaskValues): readonly string[] {
  const { category, operation } = choiceOf(values);
  const operations = categories.get(category)?.operations;
  if (operation !== "UPDATE_ACL") return operations?.get(operation) ?? [];
  return category === "file" ? fileAclFields : (operations?.get("UPDATE") ?? []);
}

const choiceOf = (values: TaskValues) => ({
  category: readText(values.category),
  operation: readText(values.operation),
});
