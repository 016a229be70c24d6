export { CommentsPlugin as default } from "./comments-plugin.ts";
