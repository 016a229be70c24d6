import { hasSameMembers, isSameJson, type JsonRecord, readList, readRecord } from "#base/json";
import { type Failure, type Result, success } from "#base/result";
import { validationErrorsOf } from "#perspectives/process/services";
import { notify } from "#shell/context";
import { askToConfirm } from "#shell/widgets";
import { type ModelKind, type ModelVersion, nameVersion } from "./model-kind.ts";
import { deployModel, type ModelList } from "./model-list.ts";
import { findModel, readStoredJson, withoutVersion } from "./model-requests.ts";

interface Opened extends Pick<ModelVersion, "deploymentSpace" | "sourceType"> {
  /** The version that was opened; null for a model that isn't stored yet. */
  id: string | null;
  /** The key of that version. Under another key the model isn't stored yet. */
  key?: string;
  /** Its content at that time, for kinds whose models include others. */
  json?: JsonRecord;
}

/** A stored model that another would take the place of, or a deleted one that it would bring back. */
export interface Replaced {
  name: string;
  /** What has become of it, as a sentence. */
  text: string;
}

/** Says yes if the models may be replaced. */
export type MayReplace = (replaced: readonly Replaced[]) => Promise<boolean>;

/**
 * Stores an edited model as `deployModel` does. If that would replace what others have stored since it was opened, or
 * bring back what they have deleted, `mayReplace` decides. If it declines, or the signal of the dialog has aborted,
 * nothing is stored and the result is null.
 */
export async function deployEdited(
  kind: ModelKind,
  list: ModelList,
  opened: Opened,
  model: JsonRecord,
  mayReplace: MayReplace,
  signal?: AbortSignal,
) {
  let agreed: readonly Replaced[] = [];
  // While the question is open, somebody may store yet another version, about which it said nothing.
  while (true) {
    const replaced = await findReplaced(kind, model, opened);
    if (signal?.aborted) return null;
    if (!replaced.ok) return replaced;
    if (isSameJson(replaced.data, agreed)) return deployModel(kind, list, opened, model);
    if (replaced.data.length > 0 && !(await mayReplace(replaced.data))) return null;
    agreed = replaced.data;
  }
}

/** An unchanged older version can be deployed, which makes it the latest one again. */
export async function isLatestVersion(kind: ModelKind, key: string, id: string | null): Promise<boolean> {
  if (id === null) return false;
  const latest = await findModel(kind, key, true);
  return latest.ok && latest.data?.id === id;
}

/** Says why an edited model couldn't be deployed. */
export function reportRefusal(name: string, refusal: Failure, showIssues: (issues: object[]) => void): void {
  const issues = validationErrorsOf(refusal);
  if (issues.length === 0) {
    notify("error", `${name} could not be deployed.|${refusal.reason}`);
    return;
  }
  notify("warning", "Only a valid model can be deployed.|To keep this one meanwhile, export it to a file.");
  // An editor without a dialog for them lists them in place of this notice.
  showIssues(issues);
}

/** What storing a model would replace or bring back, apart from what was opened. The caller reports a failure. */
export async function findReplaced(
  kind: ModelKind,
  model: JsonRecord,
  opened?: Opened,
): Promise<Result<Replaced[]>> {
  const key = kind.keyOf(model);
  const latest = await findModel(kind, key, true);
  if (!latest.ok) return latest;
  const openedId = opened?.key === key ? opened.id : null;
  const replaced: Replaced[] = [];
  if (!latest.data && openedId)
    replaced.push({ name: key, text: `The model with the key ${key} was deleted after you opened it.` });
  if (latest.data && latest.data.id !== openedId)
    replaced.push({
      name: latest.data.name,
      text: openedId
        ? `The latest model with the key ${key}, ${nameVersion(latest.data)}, isn't the one that you opened.`
        : `The key ${key} belongs to ${nameVersion(latest.data)}.`,
    });
  const includedIn = (json?: JsonRecord) => readList(json?.[kind.includedModels ?? ""]).map(readRecord);
  for (const included of includedIn(model)) {
    const before = includedIn(opened?.json).find((one) => kind.keyOf(one) === kind.keyOf(included));
    const found = await findReplacedPart(kind, included, before);
    if (!found.ok) return found;
    if (found.data) replaced.push(found.data);
  }
  return success(replaced);
}

/** The same for a model that comes with another one, which had it as `before` when it was opened. */
async function findReplacedPart(
  kind: ModelKind,
  included: JsonRecord,
  before?: JsonRecord,
): Promise<Result<Replaced | null>> {
  const latest = await findModel(kind, kind.keyOf(included), true);
  if (!latest.ok) return latest;
  if (!latest.data) return success(null);
  const stored = await readStoredJson(kind, latest.data.id, { quiet: true });
  if (!stored.ok) return stored;
  const isStored = (json?: JsonRecord) =>
    json !== undefined && hasSameMembers(withoutVersion(json), withoutVersion(kind.import(stored.data)));
  if (isStored(included) || isStored(before)) return success(null);
  const { name, key } = latest.data;
  return success({ name, text: `It comes with another ${nameVersion(latest.data)}, with the key ${key}.` });
}

export const confirmReplacement: MayReplace = (replaced) =>
  askToConfirm({
    title: replaced.length === 1 ? `Replace ${replaced[0]?.name}` : `Replace ${replaced.length} models`,
    verb: "Replace",
    content: (
      <>
        {replaced.map(({ text }) => (
          <p key={text}>{text}</p>
        ))}
        <p>
          {replaced.length === 1 ? "Yours becomes the latest version." : "Yours become the latest versions."}
        </p>
      </>
    ),
  });

/** For places that can't ask. Rejects with the reason. */
export const refuseReplacement: MayReplace = async (replaced) => {
  const texts = replaced.map(({ text }) => text).join(" ");
  throw new Error(`${texts} To replace it, deploy the model from the bar above.`);
};
