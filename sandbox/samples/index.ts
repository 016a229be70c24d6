export { archive } from "./archive.ts";
export { withSamples } from "./with-samples.ts";
