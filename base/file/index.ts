export { chooseFiles } from "./choose-files.ts";
export { saveFile } from "./save-file.ts";
