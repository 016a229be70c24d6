/** The constants and answers of the imaging service, which speaks JSON with PascalCase keys. */
import { isRecord, type JsonRecord, readList, readNumber, readRecord } from "#base/json";
import { asText, enumOf, JsonTarget } from "../base/json.ts";
import { ImageFile } from "../batch/image-file.ts";

/**
 * The constant and the type share one name, so code can write ScanServiceType.Local as a value,
 * while a plain "Local" fits the type too.
 */
export const ScanServiceType = enumOf("Local", "Network");
export type ScanServiceType = keyof typeof ScanServiceType;

export const RequestMethod = enumOf("Get", "Post", "JsonP");
export type RequestMethod = keyof typeof RequestMethod;

export const SettingsChunkKind = enumOf("Begin", "Append", "AppendLast");
export type SettingsChunkKind = keyof typeof SettingsChunkKind;

export const ChoiceKind = { None: 0, List: 1, Range: 2 } as const;

/**
 * Negative like the service's own failures. Failed also stands in for the status of a body that
 * has none, so such an answer is handled as a failure.
 */
export const ErrorCode = {
  Failed: -1,
  SessionNotFound: -2,
  AuthenticationRequired: -3,
  ScannerNotFound: -4,
  TagNotFound: -5,
} as const;

export const Tags = {
  TAG_XRESOLUTION: 1,
  TAG_YRESOLUTION: 2,
  TAG_BRIGHTNESS: 3,
  TAG_CONTRAST: 4,
  TAG_PAGESIZE: 5,
} as const;

/** The values that a tag accepts. The integers of a rational tag are numerators. */
export class TagChoices {
  /**
   * Both ends are included, and the value must be a whole multiple of step: from 0 to 250 by 10,
   * 120 passes and 125 doesn't.
   */
  static isValidRangeValue(value: number, min: number, max: number, step: number): boolean {
    return min <= value && value <= max && value % step === 0;
  }

  readonly choiceKind?: number;
  readonly integerList?: number[];
  readonly stringList?: string[];
  /**
   * Runs parallel to integerList: the integers 600, 600 with the denominators 2, 1 stand for 300
   * and 600.
   */
  readonly rationalDenominatorList?: number[];
  readonly minValue?: number;
  readonly maxValue?: number;
  readonly stepValue?: number;
  readonly minDenominatorValue?: number;
  readonly maxDenominatorValue?: number;
  readonly stepDenominatorValue?: number;

  /** `origJson` is the service's Choices object. */
  constructor(readonly origJson: JsonRecord) {
    // Turns null into undefined, because the defaults in isValidValue's destructuring apply to
    // undefined alone.
    const number = (key: string) => readNumber(origJson[key]) ?? undefined;
    // The array test keeps a missing list undefined, apart from a list that came empty.
    const list = (key: string) => (Array.isArray(origJson[key]) ? readList(origJson[key]) : undefined);
    this.choiceKind = number("ChoiceKind");
    this.integerList = list("IntegerList")?.map(Number);
    this.stringList = list("StringList")?.map(asText);
    this.rationalDenominatorList = list("RationalDenominatorList")?.map(Number);
    this.minValue = number("MinValue");
    this.maxValue = number("MaxValue");
    this.stepValue = number("StepValue");
    this.minDenominatorValue = number("MinDenominatorValue");
    this.maxDenominatorValue = number("MaxDenominatorValue");
    this.stepDenominatorValue = number("StepDenominatorValue");
  }

  isValidValue(value: number | string): boolean {
    const { choiceKind, integerList = [], stringList = [], minValue = 0, maxValue = 0, stepValue = 0 } = this;
    // The type of the value picks the list: 200 is looked up among the integers, "A4" among the
    // strings. A missing list counts as empty and accepts nothing.
    if (choiceKind === ChoiceKind.List)
      return typeof value === "number" ? integerList.includes(value) : stringList.includes(value);
    // No kind, None or an unknown kind sets no limit, so any number or string passes. A range,
    // below, takes numbers alone.
    if (choiceKind !== ChoiceKind.Range) return true;
    return typeof value === "number" && TagChoices.isValidRangeValue(value, minValue, maxValue, stepValue);
  }
}

/** One setting of a scanner. */
export class ScannerTag {
  readonly tagId: number;
  readonly tagType: number;
  readonly value: { denominatorValue: number; integerValue: number; stringValue: string };
  readonly choices: TagChoices | null;

  constructor(body: JsonRecord) {
    const value = readRecord(body.Value);
    this.tagId = readNumber(body.TagID) ?? 0;
    this.tagType = readNumber(body.TagType) ?? 0;
    this.value = {
      denominatorValue: readNumber(value.DenominatorValue) ?? 0,
      integerValue: readNumber(value.IntegerValue) ?? 0,
      stringValue: asText(value.StringValue),
    };
    // Null means that the service named no choices, which the setters of ScanService take as
    // nothing to fit a value to.
    this.choices = isRecord(body.Choices) ? new TagChoices(body.Choices) : null;
  }

  toJson(): JsonRecord {
    // A shallow copy with this class's camelCase keys, not the service's PascalCase ones; value
    // and choices stay shared with the tag.
    return { ...(this as object) };
  }
}

/**
 * Spread into the content of several answers. A missing StatusCode stays undefined, so it can't be
 * mistaken for a code of 0.
 */
const taskStatus = (body: JsonRecord) => ({
  statusCode: readNumber(body.StatusCode) ?? undefined,
  tokenId: asText(body.TokenID),
});

/**
 * Maps each response type to the function that builds its content from the answer's body. The
 * ResponseType union, its constants and the type of content all derive from this table, so a new
 * kind of answer needs just an entry here.
 */
const contentReaders = {
  // For calls where the status alone matters; the content is undefined.
  Common: (_body: JsonRecord) => undefined,
  TaskStatus: taskStatus,
  ScannerSettings: (body: JsonRecord) => ({ settingString: asText(body.SettingString) }),
  ScannerList: (body: JsonRecord) => ({
    ...taskStatus(body),
    scanners: readList(body.Scanners)
      .map(readRecord)
      .map((scanner) => ({
        connected: Boolean(scanner.Connected),
        productionMode: Boolean(scanner.ProductionMode),
        scannerName: asText(scanner.ScannerName),
      })),
  }),
  ScanJob: (body: JsonRecord) => ({
    ...taskStatus(body),
    numberOfScannedImages: readNumber(body.NumberOfScannedImages) ?? 0,
    scanJobId: asText(body.ScanJobID),
  }),
  Tag: (body: JsonRecord) => new ScannerTag(body),
  Image: (body: JsonRecord) => new ImageFile(body, JsonTarget.GlimraWeb),
  LoadScanner: (body: JsonRecord) => ({
    ...taskStatus(body),
    deviceConnectionName: asText(body.DeviceConnectionName),
    scannerModel: asText(body.ScannerModel),
  }),
  // Target is passed on unread, with whatever shape it came in, and so are the values of the next
  // two readers.
  CloneImage: (body: JsonRecord) => ({ target: body.Target }),
  AnnotationEdit: (body: JsonRecord) => ({ imageID: body.ImageID }),
  Annotations: (body: JsonRecord) => ({ annotations: body.Annotations }),
};

export type ResponseType = keyof typeof contentReaders;
export const ResponseType = enumOf(...(Object.keys(contentReaders) as ResponseType[]));

export class ScanServiceResponse<Type extends ResponseType = ResponseType> {
  /** Negative for a failure, and for a body that isn't this service's. */
  readonly status: number;
  readonly statusMessage: string;
  readonly content: ReturnType<(typeof contentReaders)[Type]>;
  /** Only a session answer has these two. */
  readonly sessionId: string;
  readonly version: string;

  constructor(json: unknown, type: Type) {
    const body = readRecord(json);
    // Null when the body has no numeric status. A status of 0 is kept, since ?? replaces just null
    // and undefined.
    const status = readNumber(body.Status);
    this.status = status ?? ErrorCode.Failed;
    this.statusMessage = status === null ? "The answer has no status" : asText(body.StatusMessage);
    // The cast is needed because TypeScript can't tie the reader picked at run time to the Type
    // parameter.
    this.content = contentReaders[type](body) as this["content"];
    this.sessionId = asText(body.SessionID);
    this.version = asText(body.Version);
  }
}
