/*
 * Gathers the display controls and pairs their classes with tags and, where there is one, a
 * definition type. The button colors and defaults are exported too, for other controls that draw
 * buttons.
 */
import type { ControlRegistration } from "../core/index.ts";
import { ImageButton, TextButton } from "./buttons.ts";
import { ImageControl } from "./image-control.ts";
import { Label } from "./label.ts";
import { Link } from "./link.ts";
import { NotificationCenter } from "./notification-center.ts";
import { RowActions } from "./row-actions.ts";
import { Separator } from "./separator.ts";

export { buttonColors, buttonDefaults } from "./buttons.ts";
export { ImageButton, ImageControl, Label, Link, NotificationCenter, RowActions, Separator, TextButton };

/**
 * Tag and type can differ: "image" stands for `qz5mc-image-control`. The dialog asks for
 * `qz5mc-button` by tag, so a renamed tag must change there too.
 */
export const displayControls: ControlRegistration[] = [
  { tag: "qz5mc-label", element: Label, type: "label" },
  { tag: "qz5mc-image-control", element: ImageControl, type: "image" },
  { tag: "qz5mc-separator", element: Separator, type: "separator" },
  { tag: "qz5mc-link", element: Link, type: "link" },
  { tag: "qz5mc-button", element: TextButton, type: "button" },
  { tag: "qz5mc-image-button", element: ImageButton, type: "image-button" },
  { tag: "qz5mc-row-actions", element: RowActions, type: "row-actions" },
  { tag: "qz5mc-notification-center", element: NotificationCenter },
];
