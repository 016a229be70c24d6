export { CommentsPlugin } from "./comments-plugin.ts";
