import {
  type ApiRequest,
  type ApiResult,
  type Creation,
  createOnce,
  type Expected,
  type Method,
  type Removal,
  type RequestOptions,
  removeOnce,
  request,
  serviceRequest,
} from "#shell/net";
import { forgetServiceToken } from "./service-tokens.ts";
import {
  getCaptureToken,
  getCommunicationsToken,
  getIntelligenceToken,
  getMessagingToken,
  getSignatureToken,
  type ServiceAccess,
  type ServiceTokenGetter,
  type TokenFailure,
} from "./token-getters.ts";

/** A request whose `url` is a path below the service's base address. It has no Authorization header yet. */
export interface ServiceCall extends Partial<ApiRequest> {
  method: Method;
  url: string;
}

export type ServiceResult<Data> = ApiResult<Data> | TokenFailure;

/** The request wasn't sent, and nothing has been shown. */
export const isTokenFailure = (result: { ok: boolean }): result is TokenFailure =>
  !result.ok && "detail" in result;

const authorized = ({ token, url }: ServiceAccess, { method, url: path, ...call }: ServiceCall): ApiRequest =>
  serviceRequest(method, url + path, {
    ...call,
    headers: { ...call.headers, Authorization: `Bearer ${token}` },
  });

export const captureRequest = requestHelper(getCaptureToken);
export const signatureRequest = requestHelper(getSignatureToken);
export const messagingRequest = requestHelper(getMessagingToken);
export const communicationsRequest = requestHelper(getCommunicationsToken);
export const intelligenceRequest = requestHelper(getIntelligenceToken);

/** `createOnce` at a document service. */
export const createAtService = <Data>(
  getToken: ServiceTokenGetter,
  call: ServiceCall,
  creation: Omit<Creation<Data>, "request">,
) => withAccess(getToken, (access) => createOnce({ ...creation, request: authorized(access, call) }));

/** `removeOnce` at a document service. */
export const removeAtService = (
  getToken: ServiceTokenGetter,
  call: ServiceCall,
  removal: Omit<Removal, "request">,
) => withAccess(getToken, (access) => removeOnce({ ...removal, request: authorized(access, call) }));

function requestHelper(getToken: ServiceTokenGetter) {
  return <Data>(
    call: ServiceCall,
    expected: Expected<Data>,
    options?: RequestOptions,
  ): Promise<ServiceResult<Data>> =>
    withAccess(getToken, (access) => request(authorized(access, call), expected, options));
}

async function withAccess<Answer extends object>(
  getToken: ServiceTokenGetter,
  send: (access: ServiceAccess) => Promise<Answer>,
): Promise<Answer | TokenFailure> {
  const access = await getToken();
  if (!access.ok) return access;
  const answer = await send(access.data);
  if ("status" in answer && answer.status === 401) forgetServiceToken(access.data.token);
  return answer;
}
