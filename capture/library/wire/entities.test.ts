/*
 * Checks the JSON that the library's requests produce and what its result entities make of the
 * service's answers. Most request tests go through `sent`, which turns the name and value lists
 * back into plain records that are easy to compare. Result tests pass raw JSON to a constructor,
 * which reads it, and then inspect the fields or the output of `toJson`. The cancel test sets the
 * shared `ZRConfig.model` and leaves it set for the tests that follow it.
 */
import { expect, test } from "vitest";
import * as library from "../index.ts";
import { fromNameValues } from "./service-request.ts";

const { CaptureFile, Env, TaskCommandRequest, UserInfo } = library;

/** The properties, and each item's values and number of files. */
function sent(request: library.ServiceRequest) {
  // The trip through a JSON string leaves plain data without undefined properties, as the service
  // would receive it.
  const { serviceProps, requestItems } = JSON.parse(JSON.stringify(request.toJson()));
  // Null values give an empty record, and null files add no `files` key, since spreading null adds
  // nothing.
  const items = requestItems.map(({ values, files }: Record<string, unknown[] | null>) => ({
    ...fromNameValues(values),
    ...(files && { files: files.length }),
  }));
  // The properties come first, so the request items start at index 1.
  return [fromNameValues(serviceProps), ...items];
}

test("the credential file is global and has no name; other profiles need one", () => {
  const request = new library.DeleteProfileRequest(Env.Dev);
  // Neither of these two calls adds an item: the credential file was given a name, and the other
  // category lacks one. The environment stays Dev.
  request.addRequestItem("CredentialFile", "named");
  request.addRequestItem("SftpConnection");
  expect(sent(request)).toEqual([{ env: Env.Dev }]);
  // Accepting the credential file also switches the whole request from Dev to Global.
  request.addRequestItem("CredentialFile");
  expect(sent(request)).toEqual([
    { env: Env.Global },
    { command: "DeleteProfile", category: "CredentialFile", subcategory: "Google", name: "" },
  ]);

  const write = new library.WriteProfileFileDataRequest(Env.Dev);
  // Plain text isn't accepted as a credential file, so this call adds nothing. The expected list
  // holds just the two later items, and `toMatchObject` requires arrays of equal length.
  write.addRequestItem("CredentialFile", "", "no file");
  write.addRequestItem("SftpImportProfile", "in", "<xml/>");
  write.addRequestItem("CredentialFile", "", new CaptureFile());
  expect(sent(write)).toMatchObject([{ env: Env.Global }, { data: "<xml/>" }, { files: 1 }]);
});

test("configuration values go as a list of pairs, and only the extraction plugin is configured", () => {
  const write = new library.WriteProfileConfigurationRequest(Env.Dev);
  // A minimal stand-alone object with the two JSON methods is enough here. The request is created
  // for Dev, yet it goes out as Global.
  write.addRequestItem({ appName: "A", toJson: () => ({ appName: "A" }), fromJson() {} }, null);
  expect(sent(write)).toMatchObject([
    { env: Env.Global },
    { category: "Branding", name: "branding", configurationvalues: [{ name: "appName", value: "A" }] },
  ]);
  const publish = new library.PublishRequest(Env.Test, "Publish");
  // The plugin name alone isn't enough: under another category no `ConfigurePlugin` is sent, which
  // the exact `toEqual` proves.
  publish.addRequestItem("Other", "InformationExtraction");
  expect(sent(publish)[0]).toEqual({ env: Env.Test, command: "Publish" });
  // With the category "Recognition" the flag is set, although the name is in lower case.
  publish.addRequestItem("Recognition", "informationextraction");
  expect(sent(publish)[0]).toMatchObject({ ConfigurePlugin: true });
});

test("a cancel request names the open batch, unless the caller names another", () => {
  const model = new library.ZRModel();
  library.ZRConfig.model = model;
  model.activeSession.batch = new library.CaptureBatch({ workflowSessionId: "s", workflowExecutionId: "e" });
  // The undefined session id is filled with "s" from the open batch, while "other" wins over the
  // batch's "e". A `taskLevel` of 0 is sent although it is falsy.
  expect(sent(TaskCommandRequest.forCancelTask(4, undefined, "other", "", { taskLevel: 0 }))).toEqual([
    { Command: "CancelTask", Env: Env.Prod },
    { BatchID: 4, WorkflowSessionId: "s", WorkflowExecutionId: "other", TaskLevel: 0 },
  ]);
  // Read without `sent`, which would turn the null values into an empty record and hide the null
  // files.
  expect(TaskCommandRequest.notificationToAdmins().toJson().requestItems).toEqual([
    { nodeId: 1, files: null, values: null },
  ]);
});

test("users get their roles and names, and only active ones are listed", () => {
  const operator = new UserInfo({ firstName: "Ada", lastName: null, roles: ["ProductionOperator"] });
  const admin = new UserInfo({ roles: ["application_admin"] });
  // A null last name leaves no trailing space.
  expect(operator.fullName).toBe("Ada");
  // Of the four environments, a production operator reaches Prod alone.
  expect(Object.values(Env).filter((env) => operator.hasAccessToEnv(env))).toEqual([Env.Prod]);
  expect(admin.hasAccessToEnv(Env.Global)).toBe(true);
  // Roles are taken from the JSON but not written back.
  expect(operator.toJson()).not.toHaveProperty("roles");
  // One active user, one with another status and one with none; the latter two are dropped.
  const content = [{ id: "a", status: "ACTIVE" }, { id: "b", status: "locked" }, { id: "c" }];
  expect(new library.UserInfoList({ _embedded: { content } }).users).toMatchObject([{ id: "a" }]);
  // The same content gives no users once `subscriptionGroupList` is present, even as an empty
  // list.
  expect(new library.UserInfoList({ _embedded: { content, subscriptionGroupList: [] } }).users).toEqual([]);
});

/**
 * With an explicit UTC zone the expected text is the same on every machine, since a time without a
 * zone is read as local.
 */
const day = "2030-05-01T00:00:00.000Z";

// Each row holds a label, an entity built from JSON and the part of its output that matters. In
// the first row the count of 2 decides how many barcodes are written: the missing `Barcode0_Type`
// becomes empty text and the missing `Barcode1_Text` becomes 0. A date given as a number comes out
// as ISO text in the comparison, but as milliseconds in the ingestion status.
test.each<[string, library.JsonCapable, object]>([
  [
    "barcodes, by their count",
    new library.BarcodeResults({ Barcodes_Count: 2, Barcode0_Text: "A", Barcode1_Type: "QR" }),
    { Barcodes_Count: 2, Barcode0_Text: "A", Barcode0_Type: "", Barcode1_Text: 0, Barcode1_Type: "QR" },
  ],
  [
    "a task without lists",
    new library.TaskResult({ TaskInfo: { stepValues: [{ name: "ProfileName", value: "P" }] } }),
    { TaskInfo: { nodes: [], values: [], stepValues: { ProfileName: "P" } } },
  ],
  [
    "a task list without a total",
    new library.TaskListResult({ TaskBatchInfo: [{ id: 1 }] }),
    { TaskBatchInfo: [{ id: 1 }], TaskCountPerDepartment: [], TotalBatches: 0 },
  ],
  [
    "a batch with an invalid date",
    new library.WorkflowBatchInfo({ workflowId: "w", lastUpdate: "never" }),
    { workflowId: "w", lastUpdate: null, batchPriority: 50 },
  ],
  [
    "an ingestion status",
    new library.IngestionStatusResult({
      Status: { status: "Ready", engines: [{ state: "?", lastUpdate: day }] },
    }),
    { Status: { status: "Created", engines: [{ state: "Unknown", lastUpdate: Date.parse(day) }] } },
  ],
  [
    "a comparison",
    new library.CompareCategoryResult({ compareConfigItemsResults: [{ lastWriteUtc1: Date.parse(day) }] }),
    { compareConfigItemsResults: [{ lastWriteUtc1: day, lastWriteUtc2: null, dataDiffers: false }] },
  ],
  [
    "a configuration",
    new library.ProfileConfiguration({
      ItemInfo: { name: "in", lastUpdate: day },
      ConfigurationValues: [{ name: "port", value: 22 }],
    }),
    { itemInfo: { name: "in", lastUpdate: day }, ConfigurationValues: { port: 22 } },
  ],
  [
    "a bare process model",
    new library.ProcessModelList({ activityFlow: [] }),
    { definition: { processModels: [{ activityFlow: [] }] } },
  ],
])("reads and writes %s", (_, entity, json) => {
  // Objects may have further keys, but arrays must match in length.
  expect(entity.toJson()).toMatchObject(json);
});

test("a history page reads its entries, and doesn't write their definitions", () => {
  const instance = {
    id: "1",
    variables: [{ name: "n", value: 2, type: "long" }],
    "workflow-definition": { a: 1 },
  };
  const json = { _embedded: { "historic-instances": [instance] }, page: { size: 1 }, serverTime: day };
  const list = new library.HistoricInstanceList(json);
  expect(list.entries[0]?.workflowDefinition).toEqual({ a: 1 });
  // The page gave just its size, so the number is filled in as 0.
  expect(list.toJson()).toMatchObject({ page: { size: 1, number: 0 }, serverTime: day });
  // Searching the text shows that `type` is gone from the variable; `toMatchObject` would accept
  // an extra key.
  expect(JSON.stringify(list.toJson())).toContain('"variables":[{"name":"n","value":2}]');
  expect(JSON.stringify(list.toJson())).not.toContain("workflowDefinition");
});
