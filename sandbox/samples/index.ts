export { archive } from "./archive.ts";
export { configuration } from "./configuration.ts";
export { withSamples } from "./with-samples.ts";
