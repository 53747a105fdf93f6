export const fontSizeOptions = [
  { value: '10px', labelKey: 'editor.rooster.fontSize.tiny' },
  { value: '12px', labelKey: 'editor.rooster.fontSize.small' },
  { value: '14px', labelKey: 'editor.rooster.fontSize.normal' },
  { value: '16px', labelKey: 'editor.rooster.fontSize.medium' },
  { value: '18px', labelKey: 'editor.rooster.fontSize.large' },
  { value: '24px', labelKey: 'editor.rooster.fontSize.larger' },
  { value: '32px', labelKey: 'editor.rooster.fontSize.huge' },
] as const;
