export { CurrencyService } from "./currency-service.ts";
export { displayValue, formatCount, isTrue, storedValue } from "./stored-value.ts";
