export {
  type QuarrowChoice,
  quarrowActions,
  quarrowEndpoints,
  quarrowParameters,
} from "./quarrow-actions.ts";
export { mineText, quarrowStatusText, scanForRisks } from "./requests.ts";
