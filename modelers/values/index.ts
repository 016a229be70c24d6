export { CurrencyService } from "./currency-service.ts";
export { displayValue, formatCount, storedValue } from "./stored-value.ts";
