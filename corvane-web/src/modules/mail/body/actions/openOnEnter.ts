/** Enter in the password box of a confidential mail presses the button beside it, as in any form. */
export function openConfidentialMailOnEnter(root: HTMLElement): void {
  const button = root.querySelector<HTMLElement>('#bodyLoadConfidentialMail');
  root.querySelector<HTMLInputElement>('input#password')?.addEventListener('keydown', (event) => {
    if (event.key === 'Enter' && !event.isComposing) button?.click();
  });
}
