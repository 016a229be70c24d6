/*
 * Binds the list class to its tag and type name for registration.
 */
import type { ControlRegistration } from "../core/index.ts";
import { HeadingList } from "./heading-list.ts";

export { HeadingList };

export const headingListControls: ControlRegistration[] = [
  { tag: "qz5mc-ul-list", element: HeadingList, type: "ul-list" },
];
