/** The script for foreign pages. It publishes the page globals and registers the tag. */
import { startWidget } from "./startup.ts";

export { ScriptEngine } from "#capture/library";
export { DataApi, OcrData } from "./api/data-api.ts";
export { WidgetError, WidgetErrorCode } from "./api/errors.ts";
export { FilmstripPosition, NavigationTarget, widgetEventNames } from "./api/host.ts";
export { MeasurementUnit } from "./api/input.ts";
export { openPageViewer } from "./frame/mount.tsx";
export type {
  FieldValue,
  ImageWidget,
  LocatedValue,
  PageSet,
  Rectangle,
  ResultCell,
  TableRows,
  WidgetDocumentInput,
  WidgetEvents,
} from "./index.ts";

await startWidget();
