export { OpenedBar } from "./opened-bar.tsx";
