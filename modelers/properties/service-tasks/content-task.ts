import { readText } from "#base/json";
import { emptied, keysOf, type TaskChanges, type TaskValues, type VisibilityRule } from "./task-values.ts";

interface Category {
  /** The fields that each operation uses. Choosing it empties all others. */
  readonly operations: ReadonlyMap<string, readonly string[]>;
  /** What is emptied for any other operation: the fields that only the other category uses. */
  readonly foreignFields: readonly string[];
}

const fileFields = keysOf("fileid filename filedescription filecontent");
const folderFields = keysOf("folderid foldername folderdescription");
const accessFields = keysOf("identityid email aclaction permissions");
const allFields = [...fileFields, ...folderFields, ...accessFields, ...keysOf("parentfolderid aclid")];

const categories = new Map<string, Category>([
  [
    "file",
    {
      operations: new Map([
        ["GET", keysOf("fileid")],
        ["GET_CONTENT", keysOf("fileid")],
        ["CREATE", keysOf("filename filedescription filecontent parentfolderid aclid")],
        ["UPDATE", keysOf("fileid filename filedescription aclid")],
        ["DELETE", keysOf("fileid")],
      ]),
      foreignFields: folderFields,
    },
  ],
  [
    "folder",
    {
      operations: new Map([
        ["GET", keysOf("folderid")],
        ["GET_CONTENT", keysOf("folderid")],
        ["CREATE", keysOf("foldername folderdescription parentfolderid aclid")],
        ["UPDATE", keysOf("folderid foldername folderdescription aclid")],
        ["DELETE", keysOf("folderid")],
      ]),
      foreignFields: [...fileFields, ...accessFields],
    },
  ],
]);

/** Only files have access fields. UPDATE_ACL shows them, and keeps the values of the other file fields. */
const fileAclFields = [...keysOf("fileid"), ...accessFields];

export const isContentFieldVisible: VisibilityRule = (key, values) =>
  allFields.includes(key) ? shownFields(values).includes(key) : undefined;

/** What else changes when the category or the operation is chosen. `values` holds the choice already. */
export function contentChanges(values: TaskValues): TaskChanges {
  const { category, operation } = choiceOf(values);
  const rules = categories.get(category);
  if (!rules) return {};
  const used = rules.operations.get(operation);
  return emptied(used ? allFields.filter((key) => !used.includes(key)) : rules.foreignFields);
}

function shownFields(values: TaskValues): readonly string[] {
  const { category, operation } = choiceOf(values);
  if (category === "file" && operation === "UPDATE_ACL") return fileAclFields;
  return categories.get(category)?.operations.get(operation) ?? [];
}

const choiceOf = (values: TaskValues) => ({
  category: readText(values.get("diagram-category")),
  operation: readText(values.get("diagram-operation")),
});
