export { fileToBase64, textFromBase64, textToBase64 } from "./base64.ts";
export { chooseFiles } from "./choose-files.ts";
export { saveFile } from "./save-file.ts";
