export * from "./configuration.ts";
export {
  type CaptureOptions,
  captureEnvironment,
  captureErrorCode,
  captureErrorText,
  type FileReference,
  failureIn,
  nameValues,
  readResultItem,
  readUimData,
  requestItem,
  type ServiceRequest,
} from "./envelope.ts";
export * from "./files.ts";
export * from "./services.ts";
export * from "./workflows.ts";
