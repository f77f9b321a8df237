/*
 * Describes the inputs of the account forms as plain data: text keys for what is shown and hints
 * for the browser's autofill.
 */
import type { TextKey } from '@/locales/textKey';
export interface AccountField {
  path: string;
  label: TextKey;
  placeholder?: TextKey;
  isPassword?: boolean;
  autocomplete?: string;
}

/**
 * The hint differs by form: signing in passes 'username', so that password managers pair the
 * address with the password.
 */
const email = (path: string, autocomplete: string): AccountField => ({
  path,
  label: 'login_input2',
  placeholder: 'login_input1',
  autocomplete,
});
/**
 * By default the browser is told that a new password is wanted; fields for the existing one must
 * pass 'current-password'.
 */
const password = (path: string, label: TextKey, placeholder: TextKey, autocomplete = 'new-password') => ({
  path,
  label,
  placeholder,
  isPassword: true,
  autocomplete,
});

export const signInFields: AccountField[] = [
  email('account', 'username'),
  password('password', 'account_input7', 'account_input8', 'current-password'),
];

export const registrationFields: AccountField[] = [
  { path: 'username', label: 'tables_title5' },
  email('email', 'email'),
  password('password', 'account_input7', 'account_err1'),
  password('repassword', 'account_input5', 'account_input6'),
];

/**
 * 'one-time-code' lets a browser offer a code that was just received.
 */
export const resetFields: AccountField[] = [
  email('email', 'email'),
  { path: 'code', label: 'login_input3', placeholder: 'login_input3', autocomplete: 'one-time-code' },
];

export const newPasswordFields: AccountField[] = [
  password('oldpassword', 'account_input1', 'account_input2', 'current-password'),
  password('newpassword', 'account_input3', 'account_input4'),
  password('renewpassword', 'account_input5', 'account_input6'),
];
