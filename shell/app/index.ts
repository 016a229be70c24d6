export { AppRoot } from "./app-root.tsx";
