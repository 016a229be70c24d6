export { displayValue, formatCount, storedValue } from "./stored-value.ts";
