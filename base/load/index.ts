export { failure, type Load, Loader, type LoadState, type Outcome, success } from "./loader.ts";
