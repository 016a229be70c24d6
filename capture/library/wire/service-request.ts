/** The body of every service call. */
import { type JsonRecord, readList, readRecord } from "#base/json";
import { asText, JsonObject, JsonTarget } from "../base/json.ts";
import { CaptureFile } from "./capture-file.ts";

export class NameValue extends JsonObject {
  name = "";
  value: unknown = null;

  constructor(name: string, value: unknown);
  constructor(json?: unknown);
  constructor(nameOrJson?: unknown, value?: unknown) {
    super();
    this.fromJson(typeof nameOrJson === "string" ? { name: nameOrJson, value } : nameOrJson);
  }
}

export const toNameValues = (values: object = {}): NameValue[] =>
  Object.entries(values).map(([name, value]) => new NameValue(name, value));

/** Of two entries with the same name, the later one counts. */
export const fromNameValues = (list: unknown): JsonRecord =>
  Object.fromEntries(readNameValues(list).map(({ name, value }) => [asText(name), value]));

const readNameValues = (list: unknown) => readList(list).map((entry) => new NameValue(readRecord(entry)));

const writeAll = (entities: readonly JsonObject[]) =>
  entities.map((entity) => entity.toJson(JsonTarget.RestService));

export class RequestItem extends JsonObject {
  /** Set when the item is added to a request. */
  nodeId: number | undefined;
  files: CaptureFile[] = [];
  values: NameValue[] = [];

  constructor(json?: unknown, target?: JsonTarget) {
    super();
    if (json) this.fromJson(json, target);
  }

  addValue(value: NameValue): void {
    this.values.push(value);
  }

  addValues(values?: object): void {
    this.values.push(...toNameValues(values));
  }

  addFile(file: CaptureFile): void {
    this.files.push(file);
  }

  override toJson(_target?: JsonTarget): JsonRecord {
    const orNull = (entities: JsonObject[]) => (entities.length ? writeAll(entities) : null);
    return {
      ...super.toJson(JsonTarget.RestService),
      files: orNull(this.files),
      values: orNull(this.values),
    };
  }

  override fromJson(json: unknown, _target?: JsonTarget): this {
    const { files, values } = readRecord(json);
    this.files = readList(files).map((file) => new CaptureFile(file, JsonTarget.RestService));
    this.values = readNameValues(values);
    return this;
  }
}

/** With `workflow`, an operation concerns the workflow properties in place of the service properties. */
export class ServiceRequest extends JsonObject {
  serviceProps: NameValue[] = [];
  workflowProps: NameValue[] = [];
  requestItems: RequestItem[] = [];
  #nextNodeId = 1;

  constructor(json?: unknown, target?: JsonTarget) {
    super();
    if (json) this.fromJson(json, target);
  }

  /** Names are compared without regard to case; a property keeps its name as first written. */
  addProp(name: string, value: unknown, workflow = false): void {
    const props = this[propsKey(workflow)];
    const existing = props.find((prop) => prop.name.toLowerCase() === name.toLowerCase());
    if (existing) existing.value = value;
    else props.push(new NameValue(name, value));
  }

  addProps(props: object, workflow = false): void {
    for (const [name, value] of Object.entries(props)) this.addProp(name, value, workflow);
  }

  addItem(item: RequestItem): void {
    item.nodeId = this.#nextNodeId++;
    this.requestItems.push(item);
  }

  /** The item isn't added yet. */
  createRequestItem(values?: object, files: readonly CaptureFile[] = []): RequestItem {
    const item = new RequestItem();
    for (const file of files) item.addFile(file);
    item.addValues(values);
    return item;
  }

  generateNameValuePair(values?: object): NameValue[] {
    return toNameValues(values);
  }

  override toJson(_target?: JsonTarget, workflow = false): JsonRecord {
    return {
      [propsKey(workflow)]: writeAll(this[propsKey(workflow)]),
      requestItems: writeAll(this.requestItems),
    };
  }

  /** The items are numbered by their position, whatever ids the JSON holds. */
  override fromJson(json: unknown, target?: JsonTarget, workflow = false): this {
    const source = readRecord(json);
    this[propsKey(workflow)] = readNameValues(source[propsKey(workflow)]);
    this.requestItems = [];
    this.#nextNodeId = 1;
    for (const item of readList(source.requestItems)) this.addItem(new RequestItem(item, target));
    return this;
  }
}

const propsKey = (workflow: boolean) => (workflow ? "workflowProps" : "serviceProps");

/** One piece of a base64 upload. `offset` counts bytes of the file. */
export interface UploadChunk {
  data: string;
  offset: number;
  contentType: string;
}
