import type { DepartmentChain } from 'corvane-core-sdk';
import type { SharedContactsConfig } from '#web/hooks/index.ts';

export const joinChain = (chain: DepartmentChain) => chain.map(({ name }) => name).join('-');

/** A department's path without the organisation itself; empty for the root. */
export const getDepartmentPath = (chain: DepartmentChain) => joinChain(chain.slice(1));

interface Employer {
  department?: string;
  companyName?: string;
}

export function getContactOrganizationInfo({ department, companyName }: Employer) {
  return [companyName, department].filter(Boolean).join('-') || undefined;
}

/** The line that says where a shared contact belongs. */
export function getSharedContactDisplayInfo({
  sharedContactsConfig,
  folderPathInfo,
  ...employer
}: Employer & { sharedContactsConfig?: SharedContactsConfig; folderPathInfo?: string }) {
  const option = sharedContactsConfig?.detailOption ?? (employer.department ? 'COMPANY' : 'GROUP');
  return option === 'COMPANY' ? getContactOrganizationInfo(employer) : folderPathInfo;
}
