/*
 * Fetches the subjects of feedback, sends the feedback itself and obtains the credentials for
 * uploading an attachment. Attachments don't pass through submitFeedback: it takes only their
 * object keys, so an upload has to be finished before its key is listed in `annex`.
 */
import * as v from 'valibot';
import { anything, askApi } from './request';

const type = v.object({ id: v.number(), text: v.string() });
export type FeedbackType = v.InferOutput<typeof type>;
const types = v.object({ list: v.array(type) });
/** The subjects that feedback can have; `text` is a catalogue key. */
export const getFeedbackTypes = (query = { sort: 'asc' }) =>
  askApi('/api/feedbacks/type/list', types, { params: query });

export interface Feedback {
  feedback_type_id: number;
  name: string;
  vendor_id?: string;
  product_id?: string;
  content?: string;
  product?: string;
  manufacturer?: string;
  product_name?: string;
  contact?: string;
  version?: string;
  supplier_id?: number;
  supplier_name?: string;
  /** Object keys of uploaded attachments. */
  annex?: string[];
}

/**
 * Text fields that are sent only when filled. `as const` keeps the literal names, which lets the
 * loop index a Feedback with them.
 */
const optionalFields = [
  'vendor_id',
  'product_id',
  'content',
  'product',
  'manufacturer',
  'product_name',
  'contact',
  'version',
] as const;

export function submitFeedback(feedback: Feedback) {
  const body = new FormData();
  body.append('feedback_type_id', String(feedback.feedback_type_id));
  body.append('name', feedback.name);
  // An empty text is left out just like a missing one.
  for (const field of optionalFields) if (feedback[field]) body.append(field, feedback[field]);
  // Compared with undefined rather than tested for truth, so that a supplier id of 0 is still
  // sent.
  if (feedback.supplier_id !== undefined) body.append('supplier_id', String(feedback.supplier_id));
  if (feedback.supplier_name) body.append('supplier_name', feedback.supplier_name);
  // One entry for each key under the same name: two keys give two `annex[]` fields, and no keys
  // give none.
  for (const key of feedback.annex ?? []) body.append('annex[]', key);
  return askApi('/api/feedbacks/feedback/add', anything, { method: 'POST', body });
}

const credentials = v.object({
  secret_id: v.string(),
  secret_key: v.string(),
  security_token: v.string(),
  start_time: v.number(),
  expired_time: v.number(),
  bucket: v.string(),
  region: v.string(),
  key: v.string(),
  cdnurl: v.nullish(v.string(), ''),
  protocol: v.string(),
  host: v.string(),
});
/** Credentials for the upload of one attachment; they are used at once and kept nowhere. */
export const getUploadCredentials = (query: { ext: string; supplier_name: string }) =>
  askApi('/api/common/cos', credentials, { params: query });
