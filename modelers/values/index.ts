export { storedValue } from "#base/json";
export { CurrencyService } from "./currency-service.ts";
export {
  displayValue,
  formatCount,
  isSameJson,
  isTrue,
  variableIn,
  variableNameOf,
} from "./stored-value.ts";
