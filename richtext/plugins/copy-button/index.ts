export { copyText, createCopyButton } from "./copy-button.ts";
