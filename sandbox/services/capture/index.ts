export { capture, sampleResultsIn } from "./service.ts";
