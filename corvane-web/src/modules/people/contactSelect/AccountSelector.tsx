import { Select } from '#web/components/index.ts';

export function AccountSelector({
  accountId,
  accounts,
  onChange,
  ...naming
}: {
  accountId: string | undefined;
  accounts: readonly { label: string; accountId: string }[];
  onChange: (accountId: string) => void;
  id?: string;
  'aria-label'?: string;
  'aria-labelledby'?: string;
}) {
  return (
    <Select
      {...naming}
      value={accountId}
      options={accounts.map(({ label, accountId: value }) => ({ label, value }))}
      popupMatchSelectWidth={false}
      style={{ width: '100%' }}
      onChange={(chosen) => onChange(chosen)}
    />
  );
}
