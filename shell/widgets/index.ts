export { BusyButton, busyBorder } from "./busy-button.tsx";
export { type BusyKeys, useBusyKeys } from "./busy-keys.ts";
