// biome-ignore-all lint/suspicious/noTemplateCurlyInString: expressions of the engine
import { readText } from "#base/json";
import { emptied, ids, type TaskChanges, type TaskValues, type VisibilityRule } from "./task-values.ts";

/** What choosing an operation writes into the fields that it uses. */
const defaultTesselCaptureProperties: TaskChanges = {
  tasklevel: "",
  includeocrdata: "${includeOcrData}",
  enabledocumentseparation: "true",
  ocrenginename: "Advanced",
  countryname: "${country}",
  reportocrdata: "${fullPageOcr}",
  project: "${project}",
  batchname: "${batchname}",
  workflowname: "${workflowName}",
  exportprofile: "${exportProfile}",
  exporttype: "${exportType}",
  dispatch: "${dispatch}",
  verozuviconnection: "${vERozuviConnection}",
  captureflow: "${captureFlow}",
  ftpconnection: "${ftpConnection}",
  skiplearning: "${skipLearning}",
  pdfgeneration: "${pdfGeneration}",
  autoformatexcludeimages: "${autoFormatExcludeImages}",
  autolearningmode: "${autoLearningMode}",
  imageprofile: "${imageProfile}",
  asynccallbackdetails: {
    clientId: "${clientid}",
    clientSecret: "${secretpassword}",
    grantType: "client_credentials",
  },
  triggercallbacktimeout: "PT8H",
  servicetasktriggerable: true,
  asynchronousdefinition: true,
  exclusivedefinition: true,
};

const documentItems = "${ziv_request_item}";
const batchItems = "${requestItems}";

/** The values of an operation that always works on a whole batch. Their fields are hidden. */
const batchLevel: TaskChanges = { tasklevel: "2", requestitems: batchItems };

/**
 * Derived from the batch values, so the fields that are filled while hidden are the same ones that
 * other operations show.
 */
const level = Object.keys(batchLevel);
const ocr = ids("includeocrdata ocrenginename reportocrdata");
const recognition = ids("countryname project");
const separation = ids("enabledocumentseparation");
/**
 * "CREATE_TASK" shows only the last of these three, so it names that field itself instead of using
 * the group.
 */
const callback = ids("asynccallbackdetails triggercallbacktimeout servicetasktriggerable");

/** The fields that each operation shows. Choosing it empties those of the other operations. */
const operations = new Map<string, readonly string[]>([
  ["CLASSIFY_EXTRACT", [...level, ...ocr, ...separation, ...recognition, ...callback]],
  ["CLASSIFY", [...level, ...separation, ...recognition, ...callback]],
  [
    "CREATE_TASK",
    [
      ...level,
      ...ids("parentactiontype routingkind routetousers sendnotification taskpermissions"),
      ...ids("batchname workflowname servicetasktriggerable"),
    ],
  ],
  [
    "EXPORT_BATCH",
    [
      ...ids("project batchname exportprofile exporttype dispatch verozuviconnection captureflow"),
      ...ids("ftpconnection skiplearning compresspdf pdfgeneration autoformatexcludeimages"),
      ...ids("autolearningmode"),
    ],
  ],
  ["EXTRACT", [...level, ...ocr, ...recognition, ...callback]],
  ["IMAGE_ENHANCEMENT", [...ids("imageprofile"), ...callback]],
]);

/**
 * The groups overlap, hence the set. "asynchronousdefinition" and "exclusivedefinition" are in no
 * group, so they are never hidden or emptied here, though they do get defaults.
 */
const allFields = [...new Set([...operations.values()].flat())];

/**
 * Gives `undefined` for a missing or unknown operation. Then the visibility rule has no opinion
 * and a change of operation writes nothing.
 */
const fieldsOf = (values: TaskValues) => operations.get(readText(values.operation));

export const isCaptureFieldVisible: VisibilityRule = (id, values) => {
  const fields = fieldsOf(values);
  if (!fields || !allFields.includes(id)) return undefined;
  // With these kinds the users aren't chosen by hand, so "routetousers" is hidden even for
  // "CREATE_TASK", the one operation that lists it.
  const hasFixedUsers = ["all", "owner"].includes(readText(values.routingkind));
  return fields.includes(id) && !(id === "routetousers" && hasFixedUsers);
};

export function captureOperationChanges(values: TaskValues): TaskChanges {
  const fields = fieldsOf(values);
  if (!fields) return {};
  // Later spreads win: defaults, then empty values for unused fields, then the batch values. For
  // "IMAGE_ENHANCEMENT" the task level is emptied first and then becomes "2", so the batch values
  // have to come last. The defaults are cloned because the callback details are a nested object
  // that tasks would otherwise share.
  return {
    ...structuredClone(defaultTesselCaptureProperties),
    ...emptied(allFields.filter((id) => !fields.includes(id))),
    ...(!fields.includes("tasklevel") && batchLevel),
  };
}

export function taskLevelChanges(values: TaskValues): TaskChanges {
  const taskLevel = values.tasklevel;
  // Level "1" selects the item of a single document, and every other filled level, such as "2",
  // the batch items. An empty level leaves "requestitems" as it is.
  return taskLevel ? { requestitems: taskLevel === "1" ? documentItems : batchItems } : {};
}

export function routingKindChanges(values: TaskValues): TaskChanges {
  const kind = values.routingkind;
  // "owner" fills in the process owner, while every other kind empties the field, so users entered
  // for an earlier kind don't linger. Without a kind nothing changes.
  return kind ? { routetousers: kind === "owner" ? "${processOwner}" : "" } : {};
}
