export { sendEmail, sendFax, sendSms } from "./requests.ts";
