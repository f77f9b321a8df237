/**
 * Describes the keyboard of the key test as rows of keys and derives from them the codes that the
 * test accepts. A key is known by its `code`, which stands for its place on the keyboard and not
 * for the character typed, so the labels stay those of the US layout whatever the system is set
 * to. The class names give widths and gaps within a row. `logLabelOf` names keys for the log from
 * the code alone, so a label changed in the layout doesn't change there.
 */
interface TestKey {
  /** The key's code in the browser's keyboard events. */
  code: string;
  label: string;
  /** Layout tokens as in the keyboards' own layouts. */
  className: string;
}

/**
 * The code alone is enough where it is also the label, as for `Home`.
 */
const key = (code: string, label = code, className = ''): TestKey => ({ code, label, className });
/**
 * `letters('QW')` gives `KeyQ` and `KeyW`, labelled Q and W; the text has to be in capitals to
 * match the codes.
 */
const letters = (text: string) => [...text].map((letter) => key(`Key${letter}`, letter));
/**
 * Both ends are included: 5 and 8 give F5 to F8. The first key of a group takes up free space on
 * its left, which sets the groups apart.
 */
const functionKeys = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, at) =>
    key(`F${from + at}`, `F${from + at}`, at === 0 ? 'ml-auto' : ''),
  );
/**
 * `first` goes to the first digit only, as the gap to the block before it; `className` goes to
 * each of them.
 */
const numpad = (digits: number[], first = 'ml-5', className = '') =>
  digits.map((digit, at) => key(`Numpad${digit}`, `Num ${digit}`, `${at === 0 ? first : ''} ${className}`));

/** A full-size keyboard of 104 keys. */
export const keyTestLayout: TestKey[][] = [
  [
    key('Escape', 'Esc'),
    ...functionKeys(1, 4),
    ...functionKeys(5, 8),
    ...functionKeys(9, 12),
    key('PrintScreen', 'Print', 'ml-5'),
    key('ScrollLock', 'Scroll'),
    key('Pause', 'Pause', 'mr-65'),
  ],
  [
    key('Backquote', '` ~'),
    ...['!', '@', '#', '$', '%', '^', '&', '*', '('].map((sign, at) =>
      key(`Digit${at + 1}`, `${at + 1} ${sign}`),
    ),
    key('Digit0', '0 )'),
    key('Minus', '- _'),
    key('Equal', '= +'),
    key('Backspace', 'Back', 'flex-1'),
    key('Insert', 'Ins', 'ml-5'),
    key('Home'),
    key('PageUp', 'PgUp'),
    key('NumLock', 'Num Lock', 'ml-5'),
    key('NumpadDivide', 'Num /'),
    key('NumpadMultiply', 'Num *'),
    key('NumpadSubtract', 'Num -'),
  ],
  [
    key('Tab', 'Tab', 'w-22'),
    ...letters('QWERTYUIOP'),
    key('BracketLeft', '[ {'),
    key('BracketRight', '] }'),
    key('Backslash', '\\ |', 'w-23'),
    key('Delete', 'Del', 'ml-5'),
    key('End'),
    key('PageDown', 'PgDn'),
    ...numpad([7, 8, 9]),
    key('NumpadAdd', 'Num +', 'h-29'),
  ],
  [
    key('CapsLock', 'Caps', 'w-27'),
    ...letters('ASDFGHJKL'),
    key('Semicolon', '; :'),
    key('Quote', '\' "'),
    key('Enter', 'Enter', 'flex-1 mr-50'),
    ...numpad([4, 5]),
    key('Numpad6', 'Num 6', 'mr-15'),
  ],
  [
    key('ShiftLeft', 'L-Shift', 'w-34'),
    ...letters('ZXCVBNM'),
    key('Comma', ', <'),
    key('Period', '. >'),
    key('Slash', '/ ?'),
    key('ShiftRight', 'R-Shift', 'flex-1'),
    key('ArrowUp', '↑', 'ml-20 mr-15'),
    ...numpad([1, 2, 3]),
    key('NumpadEnter', 'Num Enter', 'h-29'),
  ],
  [
    key('ControlLeft', 'L-Ctrl', 'w-18'),
    key('MetaLeft', 'L-Win', 'w-18'),
    key('AltLeft', 'L-Alt', 'w-18'),
    key('Space', 'Space', 'flex-1'),
    key('AltRight', 'R-Alt', 'w-18'),
    key('MetaRight', 'R-Win', 'w-18'),
    key('ContextMenu', 'Super', 'w-18'),
    key('ControlRight', 'R-Ctrl', 'w-18'),
    key('ArrowLeft', '←', 'ml-5'),
    key('ArrowDown', '↓'),
    key('ArrowRight', '→'),
    key('Numpad0', 'Num 0', 'ml-5 w-29'),
    key('NumpadDecimal', 'Num .', 'mr-15'),
  ],
];

/**
 * The test keeps held keys and counts by these codes, so two keys with the same code would light
 * up and count as one.
 */
export const keyTestCodes = keyTestLayout.flat().map(({ code }) => code);

/**
 * These go before the rules of `logLabelOf`. Without its entry `NumpadEnter` would be logged as
 * `Enter`, just like the main key.
 */
const logLabels: Record<string, string> = {
  ControlLeft: 'L-Ctrl',
  ControlRight: 'R-Ctrl',
  ShiftLeft: 'L-Shift',
  ShiftRight: 'R-Shift',
  AltLeft: 'L-Alt',
  AltRight: 'R-Alt',
  MetaLeft: 'L-Win',
  MetaRight: 'R-Win',
  ContextMenu: 'Menu',
  NumpadDivide: 'Num/',
  NumpadMultiply: 'Num*',
  NumpadSubtract: 'Num-',
  NumpadAdd: 'Num+',
  NumpadEnter: 'Num Enter',
  NumpadDecimal: 'Num.',
  Space: 'Space',
  CapsLock: 'Caps',
  ArrowUp: '↑',
  ArrowDown: '↓',
  ArrowLeft: '←',
  ArrowRight: '→',
  Backspace: 'Back',
  Backquote: '`~',
  BracketLeft: '[{',
  BracketRight: ']}',
  Semicolon: ';:',
  Quote: '"\'',
  Backslash: '\\|',
  Escape: 'Esc',
};

/**
 * `KeyA` becomes `A` and `Digit7` becomes `7`; a code that no rule meets, such as `PageUp`, stays
 * as it is.
 */
export const logLabelOf = (code: string) =>
  logLabels[code] ??
  code
    .replace(/^(Key|Digit|Arrow|Numpad)/, '')
    .replace(/Left$/, 'L')
    .replace(/Right$/, 'R');
