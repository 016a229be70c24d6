/*
 * Converts between the stored signers of a task and the draft that the popup edits, and holds the
 * rules for changing that draft. Reading replaces three flags per signer by one `action`; writing
 * puts the flags back and drops the members that don't fit the signer's type. The stored value is
 * either a list of rows or an expression with a process variable, and the draft uses only one of
 * the two at a time. An unedited value is returned as it was, unless its flags contradict the
 * action shown.
 */
import { isSameJson, type JsonRecord, readText } from "#base/json";
import type { EditorVariant } from "#modelers/frame";
import type { EditedList } from "#modelers/kit";
import { isTrue, variableIn, variableNameOf } from "#modelers/values";
import { readRows, writeRows } from "../lists/stored-list.ts";
import { mandatoryFieldsMessage } from "./signature-document.ts";
import { withoutMembers } from "./stored-record.ts";
import type { TaskChanges, TaskValues } from "./task-values.ts";

export interface SignersDraft {
  readonly activeTab: "recipients" | "personalize";
  /** Each has `action` in place of the three stored flags. */
  readonly signers: EditedList<JsonRecord>;
  /** The process variable that holds the signers; `undefined` while they are listed here. */
  readonly multiSignersVariable: string | undefined;
  /**
   * The subject and message are properties of their own, so `writeSigners` returns them apart from
   * the signers' value.
   */
  readonly subject: string;
  readonly message: string;
}

type SignatureRules = EditorVariant["signature"];

/**
 * Approving also sets `needsToSign`, so that flag alone doesn't tell the first two actions apart;
 * `actionOf` has to look at `approveOnly` first.
 */
const actionFlags = {
  needsToSign: { needsToSign: true, approveOnly: false, notifyOnly: false },
  approveOnly: { needsToSign: true, approveOnly: true, notifyOnly: false },
  notifyOnly: { needsToSign: false, approveOnly: false, notifyOnly: true },
};

/**
 * These two serve as the blank values of a new signer, as the values that a type switch resets
 * and, by their keys, as the members that `writeSigner` leaves out for the other type.
 */
const userMembers = { email: "", firstName: "", lastName: "" };
const groupMembers = { name: "", displayName: "" };

export const isGroup = (signer: JsonRecord): boolean => signer.type === "group";

/** The group's name or the user's email. */
export const assignmentOf = (signer: JsonRecord): string =>
  readText(isGroup(signer) ? signer.name : signer.email);

/**
 * Without groups a signer gets no `type`, and `isGroup` then takes it for a user.
 */
export const newSigner = ({ hasGroups }: SignatureRules): JsonRecord => ({
  ...(hasGroups ? { type: "user", ...userMembers, ...groupMembers } : userMembers),
  redirectUrl: "",
  password: "",
  action: "needsToSign",
});

/** Changes the type and empties the other type's fields. */
export const withSignerType = (signer: JsonRecord, type: string): JsonRecord => ({
  ...signer,
  type,
  ...(type === "group" ? userMembers : groupMembers),
});

/** Selects the signer that moves into the gap, or the last one. */
export function removeSigner({ items }: EditedList<JsonRecord>, index: number): EditedList<JsonRecord> {
  const rest = items.toSpliced(index, 1);
  // Removing index 0 of three keeps 0 selected, which is now the former second signer. Removing
  // index 2 gives min(2, 1) = 1, and removing the only signer gives -1, no selection.
  return { items: rest, selected: Math.min(index, rest.length - 1) };
}

/** Switching the source discards the list or the variable name. */
export const withSignerSource = (draft: SignersDraft, usingVariable: boolean): SignersDraft => ({
  ...draft,
  signers: { items: [], selected: -1 },
  multiSignersVariable: usingVariable ? "" : undefined,
});

/** `undefined` for an unreadable value. */
export function readSigners(value: unknown, values: TaskValues): SignersDraft | undefined {
  const multiSignersVariable = variableIn(readText(value));
  // Rows are read only if the value names no variable. If `readRows` gives `undefined`, so does
  // the function, whereas an empty array is truthy and still makes a draft.
  const items = multiSignersVariable === undefined ? readRows(value, "signers")?.map(readSigner) : [];
  return (
    items && {
      activeTab: "recipients",
      signers: { items, selected: items.length > 0 ? 0 : -1 },
      multiSignersVariable,
      subject: readText(values.subject),
      message: readText(values.message),
    }
  );
}

/** Leaves the recipients, or says why not and selects the signer at fault. */
export function toPersonalize(draft: SignersDraft): { draft: SignersDraft; error?: string } {
  const { signers, multiSignersVariable } = draft;
  if (multiSignersVariable !== undefined && variableNameOf(multiSignersVariable) === "")
    return { draft, error: "Enter the name of the variable." };
  // Finds the first signer whose name or email is empty or only spaces: with a filled one followed
  // by two blank ones, index 1. An empty list gives -1 and needs the separate length check below.
  const selected = signers.items.findIndex((signer) => !assignmentOf(signer).trim());
  if (multiSignersVariable === undefined && (selected >= 0 || signers.items.length === 0))
    return { draft: { ...draft, signers: { ...signers, selected } }, error: mandatoryFieldsMessage };
  return { draft: { ...draft, activeTab: "personalize" } };
}

/** Whatever wasn't edited keeps its stored form. */
export function writeSigners(
  draft: SignersDraft,
  value: unknown,
  values: TaskValues,
  rules: SignatureRules,
): { value: unknown; otherProperties: TaskChanges } {
  const stored = readSigners(value, values);
  const signers = signersValue(draft, value, rules);
  // Both sides pass through the same writer, so what writing itself adds doesn't count as an edit.
  // A stored user without a `type`, for example, gets one on both sides where there are groups.
  // The selection and open tab play no part.
  const isUnchanged = stored && isSameJson(signers, signersValue(stored, value, rules));
  // A stored flag that contradicts its action forces the new form even without an edit. If the old
  // value was unreadable, `stored` is `undefined`, and the signers, subject and message are all
  // written.
  return {
    value: isUnchanged && !readRows(value, "signers")?.some(contradictsAction) ? value : signers,
    otherProperties: {
      ...(draft.message !== stored?.message && { message: draft.message }),
      ...(draft.subject !== stored?.subject && { subject: draft.subject }),
    },
  };
}

const signersValue = (
  { signers, multiSignersVariable }: SignersDraft,
  value: unknown,
  rules: SignatureRules,
): unknown =>
  multiSignersVariable === undefined
    ? writeRows(
        signers.items.map((signer) => writeSigner(signer, rules)),
        value,
        "signers",
      )
    : `\${${variableNameOf(multiSignersVariable)}}`;

/**
 * Flags that fit no action fall back to `needsToSign`. With `approveOnly` true but `needsToSign`
 * false and `notifyOnly` unset, the result is `needsToSign`, and `contradictsAction` then reports
 * the difference.
 */
function actionOf({ needsToSign, approveOnly, notifyOnly }: JsonRecord): keyof typeof actionFlags {
  if (isTrue(approveOnly) && isTrue(needsToSign)) return "approveOnly";
  return isTrue(notifyOnly) ? "notifyOnly" : "needsToSign";
}

/**
 * The flags are taken out so that `action` is their only source while editing; other members stay
 * in the row.
 */
function readSigner(stored: JsonRecord): JsonRecord {
  const { needsToSign, approveOnly, notifyOnly, ...signer } = stored;
  return { ...signer, action: actionOf(stored) };
}

/** Whether a stored flag differs from those of the action that the signer is shown with. */
const contradictsAction = (signer: JsonRecord): boolean =>
  Object.entries(actionFlags[actionOf(signer)]).some(
    ([flag, isSet]) => signer[flag] !== undefined && isTrue(signer[flag]) !== isSet,
  );

function writeSigner({ action, ...signer }: JsonRecord, { hasGroups }: SignatureRules): JsonRecord {
  const flags = actionFlags[action as keyof typeof actionFlags];
  if (!hasGroups) return { ...signer, ...flags };
  // Where there are groups, a group is written without the user's members and with at least empty
  // names, and a user without the group's members and with an explicit `type`. Without groups the
  // members are left alone.
  const own = isGroup(signer)
    ? withoutMembers(
        { ...signer, name: signer.name ?? "", displayName: signer.displayName ?? "" },
        Object.keys(userMembers),
      )
    : withoutMembers({ ...signer, type: "user" }, Object.keys(groupMembers));
  return { ...own, ...flags };
}
