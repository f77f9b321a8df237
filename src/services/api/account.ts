/*
 * Covers a user's account: signing in by password or WeChat, registering, recovering and changing
 * a password, and looking up the member and suppliers. The functions hold no state; they hand a
 * path, a schema and options to askApi, which checks the data against the schema when `code` is 1.
 * A refusal resolves to an answer without data, so callers have to look at `code`, while an
 * unreadable answer rejects.
 */
import * as v from 'valibot';
import { isRecord } from '@/utils/isRecord';
import { anything, askApi, looseText, post } from './request';

const id = v.optional(v.nullable(v.union([v.number(), v.string()])));

const userFields = {
  id,
  user_id: id,
  username: looseText,
  nickname: looseText,
  account: looseText,
  email: looseText,
  mobile: looseText,
  avatar: looseText,
  headimgurl: looseText,
};
/** The user as the service tells it, with the token that signs further requests. */
const signedInUser = v.object({ ...userFields, token: v.pipe(v.string(), v.nonEmpty()) });
export type SignedInUser = v.InferOutput<typeof signedInUser>;

export const userLogin = (credentials: { account: string; password: string }, signal: AbortSignal) =>
  askApi('/api/user/login', v.object({ userinfo: signedInUser }), post(credentials, signal));

/**
 * Loose, so that further properties beside these two reach the caller too.
 */
const qrParameters = v.looseObject({ uuid: v.string(), redirect_uri: v.string() });
export type QrParameters = v.InferOutput<typeof qrParameters>;

export const getWechatQrParams = (supplierId = 0, platform = 'wechat') =>
  askApi(`/api/common/wechat?supplier_id=${supplierId}&is_redirect=1`, qrParameters, {
    headers: { platform },
  });

/** The user stands in the answer once the code was confirmed on the phone. */
export const getWechatLoginResult = (uuid: string) =>
  askApi('/api/common/login', v.nullish(v.object({ info: v.nullish(signedInUser) })), { params: { uuid } });

export interface Registration {
  email: string;
  username: string;
  password: string;
  repassword: string;
  supplier: string;
  supplier_id: number;
}
export const userRegister = (form: Registration, signal: AbortSignal) =>
  askApi('/api/user/new_register', anything, post(form, signal));

export const sendEmailCode = (request: { email: string }, signal: AbortSignal) =>
  askApi('/api/user/email_code', anything, post(request, signal));

/** The service mails a new password to the address. */
export const retrievePassword = (request: { email: string; code: string }, signal: AbortSignal) =>
  askApi('/api/user/retrieve_password', anything, post(request, signal));

export function changePassword(
  form: {
    token: string;
    oldpassword: string;
    password: string;
    repassword: string;
  },
  signal: AbortSignal,
) {
  // Goes out as a form, for which httpRequest leaves the content type to the platform. This token
  // is a field of the body and doesn't replace the header that askApi sets.
  const body = new FormData();
  for (const field of ['token', 'oldpassword', 'password', 'repassword'] as const)
    body.append(field, form[field]);
  return askApi('/api/user/newresetpwd', anything, { method: 'POST', body, signal });
}

/**
 * Unlike at sign-in, a missing token is accepted here and becomes an empty text.
 */
const member = v.object({ ...userFields, token: looseText });
/** The service wraps the user in one of several names, or in none. */
const memberInfo = v.pipe(
  v.looseObject({}),
  v.transform(
    ({ ...data }: Record<string, unknown>): unknown => data.userinfo ?? data.info ?? data.member ?? data,
  ),
  v.custom<object>(isRecord),
  member,
);
/**
 * A given token wins over the stored one, because askApi spreads these headers over its own.
 * Without one the key has to be absent: a `token` of undefined would still overwrite the stored
 * token.
 */
export const getMemberInfo = (token?: string) =>
  askApi('/api/user/member', memberInfo, token === undefined ? {} : { headers: { token } });

const suppliers = v.object({ list: v.array(v.object({ id: v.number(), userename: v.string() })) });
export const getSupplierInfo = (word: string) => askApi(`/api/supplier/index?userename=${word}`, suppliers);
