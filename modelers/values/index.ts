export { CurrencyService } from "./currency-service.ts";
export {
  displayValue,
  formatCount,
  isSameJson,
  isTrue,
  storedValue,
  variableIn,
  variableNameOf,
} from "./stored-value.ts";
