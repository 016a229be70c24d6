export { uploadDocument } from "./requests.ts";
