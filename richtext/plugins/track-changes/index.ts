export { TrackChangesPlugin } from "./track-changes-plugin.ts";
