export { sendSms } from "./requests.ts";
