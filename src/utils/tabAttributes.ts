/** What the kit's tabs lack to be reached and chosen with the keyboard: for a `NTab`, or as a pane's `tab-props`. */
export const tabAttributes = (isSelected: boolean) => ({
  role: 'tab',
  tabindex: 0,
  'aria-selected': isSelected,
  onKeydown(event: KeyboardEvent) {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    (event.currentTarget as HTMLElement).click();
  },
});
