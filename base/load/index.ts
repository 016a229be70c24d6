export { type Load, Loader, type LoadState } from "./loader.ts";
