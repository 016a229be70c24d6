// biome-ignore-all lint/suspicious/noTemplateCurlyInString: expressions of the engine
import { expect, test } from "vitest";
import { captureOperationChanges, isCaptureFieldVisible } from "./capture-task.ts";

/**
 * The order matters: an operation's index is the index of its mark in the strings below. In
 * "--x---" the mark at index 2 belongs to "CREATE_TASK".
 */
const operations = [
  "CLASSIFY_EXTRACT",
  "CLASSIFY",
  "CREATE_TASK",
  "EXPORT_BATCH",
  "EXTRACT",
  "IMAGE_ENHANCEMENT",
];
/**
 * Expected where a field is shown but the changes have no entry for it, so its present value
 * stays.
 */
const untouched = undefined;
const callback = {
  clientId: "${clientid}",
  clientSecret: "${secretpassword}",
  grantType: "client_credentials",
};

// One mark for each operation: "x" shown with the default, "-" hidden and emptied, "b" hidden with the batch value.
const fields: [id: string, marks: string, byDefault: unknown, forBatch?: string][] = [
  ["tasklevel", "xxxbxb", "", "2"],
  ["requestitems", "xxxbxb", untouched, "${requestItems}"],
  ["parentactiontype", "--x---", untouched],
  ["routingkind", "--x---", untouched],
  ["routetousers", "--x---", untouched],
  ["sendnotification", "--x---", untouched],
  ["taskpermissions", "--x---", untouched],
  ["includeocrdata", "x---x-", "${includeOcrData}"],
  ["enabledocumentseparation", "xx----", "true"],
  ["ocrenginename", "x---x-", "Advanced"],
  ["countryname", "xx--x-", "${country}"],
  ["reportocrdata", "x---x-", "${fullPageOcr}"],
  ["project", "xx-xx-", "${project}"],
  ["batchname", "--xx--", "${batchname}"],
  ["workflowname", "--x---", "${workflowName}"],
  ["exportprofile", "---x--", "${exportProfile}"],
  ["exporttype", "---x--", "${exportType}"],
  ["dispatch", "---x--", "${dispatch}"],
  ["verozuviconnection", "---x--", "${vERozuviConnection}"],
  ["captureflow", "---x--", "${captureFlow}"],
  ["ftpconnection", "---x--", "${ftpConnection}"],
  ["skiplearning", "---x--", "${skipLearning}"],
  ["compresspdf", "---x--", untouched],
  ["pdfgeneration", "---x--", "${pdfGeneration}"],
  ["autoformatexcludeimages", "---x--", "${autoFormatExcludeImages}"],
  ["autolearningmode", "---x--", "${autoLearningMode}"],
  ["imageprofile", "-----x", "${imageProfile}"],
  ["asynccallbackdetails", "xx--xx", callback],
  ["triggercallbacktimeout", "xx--xx", "PT8H"],
  ["servicetasktriggerable", "xxx-xx", true],
  ["asynchronousdefinition", "xxxxxx", true],
  ["exclusivedefinition", "xxxxxx", true],
];

test.for(operations)("%s shows, fills and empties its fields", (operation) => {
  // Without a routing kind, "routetousers" depends on the operation alone.
  const values = { operation };
  const changes = captureOperationChanges(values);
  for (const [id, marks, byDefault, forBatch] of fields) {
    const expected = { x: [true, byDefault], b: [false, forBatch], "-": [false, ""] };
    // For "EXPORT_BATCH", index 3, the marks "xxxbxb" give "b", so "tasklevel" must be hidden and
    // hold "2".
    const mark = marks[operations.indexOf(operation)] as keyof typeof expected;
    // The rule returns `undefined` for fields that no operation lists, which counts as visible
    // here. That is how "asynchronousdefinition" and "exclusivedefinition" get an "x" for every
    // operation. The id is passed as the message, so a failure names its field.
    expect([isCaptureFieldVisible(id, values) ?? true, changes[id]], id).toEqual(expected[mark]);
  }
});
