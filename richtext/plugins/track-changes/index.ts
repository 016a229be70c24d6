export { TrackChangesPlugin as default } from "./track-changes-plugin.ts";
