export { Frame } from "./frame.tsx";
export { Logo } from "./logo.tsx";
export { NotificationBar } from "./notification-bar.tsx";
