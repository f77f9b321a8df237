const REMEMBERED = 20;
const CONTROLS = 'button, a[href], input, select, textarea, [tabindex="0"]';

interface Place {
  control: HTMLElement;
  /** What it stood in, innermost first: rows, lists and panes outlive their controls. */
  around: Element[];
}

const canTakeFocus = (control: HTMLElement) =>
  control.isConnected &&
  !control.matches(':disabled') &&
  !control.closest('[inert]') &&
  control.checkVisibility({ visibilityProperty: true });

function surroundingsOf(control: Element) {
  const around: Element[] = [];
  for (
    let at = control.parentElement;
    at && !at.matches('main, body, [role="dialog"]');
    at = at.parentElement
  )
    around.push(at);
  return around;
}

/** The control itself, or the first of what is left around it once it is gone. */
function controlNear({ control, around }: Place) {
  if (control.isConnected) return canTakeFocus(control) ? control : undefined;
  const left = around.find((element) => element.isConnected);
  return [...(left?.querySelectorAll<HTMLElement>(CONTROLS) ?? [])].find(canTakeFocus);
}

/**
 * Keeps the place of those who work without a mouse: when the control with the focus goes or is switched off, as at
 * the end of a dialog or after a deletion, the browser would have them start again at the top of the page.
 */
export function keepFocus() {
  let places: Place[] = [];

  function returnFocus() {
    const last = places.at(-1);
    // One that could keep the focus was left on purpose.
    if (document.activeElement !== document.body || !last || canTakeFocus(last.control)) return;
    for (const place of places.toReversed()) {
      const control = controlNear(place);
      if (control) return control.focus({ preventScroll: true });
    }
  }

  document.addEventListener('focusin', ({ target }) => {
    if (!(target instanceof HTMLElement)) return;
    const others = places.filter(({ control }) => control !== target);
    places = [...others, { control: target, around: surroundingsOf(target) }].slice(-REMEMBERED);
  });
  document.addEventListener('focusout', ({ relatedTarget }) => {
    // What comes in place of the control is drawn first.
    if (!relatedTarget) requestAnimationFrame(() => requestAnimationFrame(returnFocus));
  });
  // While a page is covered as a whole, there was nowhere to go.
  document.addEventListener('keydown', ({ key }) => void (key === 'Tab' && returnFocus()), true);
}
