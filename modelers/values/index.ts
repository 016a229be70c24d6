export { countedAs, displayValue, storedValue } from "./stored-value.ts";
