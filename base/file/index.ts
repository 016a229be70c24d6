export { fileToBase64, textFromBase64, textToBase64 } from "./base64.ts";
export { chooseFiles } from "./choose-files.ts";
export { attachmentHeader, fileNameFromHeader } from "./content-disposition.ts";
export { readAsDataUrl } from "./data-url.ts";
export { givenFiles } from "./given-files.ts";
export { saveFile } from "./save-file.ts";
export { pictureAddress, showPicture } from "./show-picture.ts";
export { textOfFile } from "./text-of-file.ts";
export { uprightBitmap } from "./upright-bitmap.ts";
