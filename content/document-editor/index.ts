export { askEditor, checkDocument, editorFrameId } from "./document-check.ts";
export { documentEditorUrl, EditorFrame } from "./editor-frame.tsx";
