/*
 * Runs the feedback form: it loads the kinds of feedback if there is an API, fills in the device
 * in use and sends the text with the storage keys of its attachments. `canSubmit` holds sending
 * back until the form is filled and the uploads are done. A success empties everything together,
 * while a failure leaves it as it was for another try.
 */
import { computed, reactive, ref, shallowRef } from 'vue';
import { build } from '@/config/build';
import { t } from '@/i18n';
import { getFeedbackTypes, submitFeedback, type FeedbackType } from '@/services/api/feedback';
import { dataOf, hasApi } from '@/services/api/request';
import { currentDevice } from '@/store/deviceTable';
import { useAttachments } from './useAttachments';

/**
 * At least four hexadecimal digits: 171 becomes `0x00ab`. Zero counts as no id and gives an empty
 * text.
 */
const idText = (id = 0) => (id ? `0x${id.toString(16).padStart(4, '0')}` : '');

/** The device in use as the maker is told of it; without one the user names it. */
function deviceFields() {
  const { device, keyboardConfig, mouseConfig } = currentDevice.value ?? {};
  const config = keyboardConfig ?? mouseConfig;
  // With `||` an id of 0 gives way to the configured one, which `??` would not allow; an empty
  // product name does the same.
  const vendor_id = idText(device?.vendorId || config?.vendorId);
  const product_name = device?.productName || config?.name || '';
  return {
    vendor_id,
    product_id: idText(device?.productId || config?.productId),
    manufacturer: vendor_id,
    product_name,
    product: config?.name || product_name,
  };
}

const isFilled = (text: string) => text.trim() !== '';

/** A suggestion or a problem, told to the maker. */
export function useFeedback() {
  const isAvailable = hasApi();
  const attached = useAttachments();

  const types = shallowRef<FeedbackType[]>([]);
  const isLoading = ref(false);
  // Taken once, so a change of device while the user writes doesn't alter the form or what is sent
  // with it.
  const device = shallowRef(deviceFields());
  const emptyForm = () => ({
    feedback_type_id: types.value[0]?.id ?? 0,
    name: device.value.product_name,
    version: '',
    content: '',
    contact: '',
  });
  // No types are loaded yet, so the kind starts at 0, which `canSubmit` refuses.
  const form = reactive(emptyForm());
  const allowContact = ref(true);

  async function loadTypes() {
    isLoading.value = true;
    try {
      types.value = dataOf(await getFeedbackTypes()).list;
      form.feedback_type_id = types.value[0]?.id ?? 0;
    } catch (error) {
      console.error("The kinds of feedback can't be had", error);
    }
    isLoading.value = false;
  }
  if (isAvailable) void loadTypes();

  const isSending = ref(false);
  const canSubmit = computed(
    () =>
      form.feedback_type_id !== 0 &&
      isFilled(form.name) &&
      isFilled(form.content) &&
      (!allowContact.value || isFilled(form.contact)) &&
      !attached.isUploading.value,
  );

  async function handleSubmit() {
    // `isSending` keeps a second click from sending the same feedback again.
    if (!canSubmit.value || isSending.value) return;
    isSending.value = true;
    try {
      // `contact` has to follow the spread form to override it: a contact typed before the user
      // disallowed it stays in the form but isn't sent.
      const answer = await submitFeedback({
        ...device.value,
        ...form,
        contact: allowContact.value ? form.contact : '',
        supplier_name: build.supplier,
        annex: attached.attachments.value.flatMap(({ key }) => key ?? []),
      });
      dataOf(answer);
      $message.success(t('feedback_submit_success'));
      // Comes before `emptyForm`, which takes the product's name from it.
      device.value = deviceFields();
      Object.assign(form, emptyForm());
      allowContact.value = true;
      attached.removeAll();
    } catch (error) {
      console.error("The feedback can't be sent", error);
      $message.error(t('feedback_submit_fail'));
    }
    isSending.value = false;
  }

  return {
    isAvailable,
    types,
    isLoading,
    loadTypes,
    form,
    allowContact,
    attached,
    canSubmit,
    isSending,
    handleSubmit,
  };
}
