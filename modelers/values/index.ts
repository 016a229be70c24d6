export { CurrencyService } from "./currency-service.ts";
export {
  displayValue,
  formatCount,
  isTrue,
  variableIn,
  variableNameOf,
} from "./stored-value.ts";
