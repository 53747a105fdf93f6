/*
 * Renders a button that hands a department's group address to the caller as one recipient. The
 * outer component finds the address by department id. The inner one, mounted only once that
 * address is known, loads the group's details and stays hidden until they arrive.
 */
import { EmailGroupIcon, IconButton } from 'corvane-component';
import { type Person, parseAddr } from 'corvane-spec';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useDepartmentData, usePeopleDetail } from '#web/modules/people/index.ts';

type OnClick = (recipient: Person) => void;

/** Adds a department's mail group as one recipient. Hidden if the department has none. */
export function DepartmentMailGroupAddButton(props: { departmentId: string; onClick: OnClick }) {
  const email = useDepartmentData(props.departmentId).data?.groupEmail;
  return email ? <AddGroupButton email={email} onClick={props.onClick} /> : null;
}

const scopes = ['mailGroup'] as const;

function AddGroupButton({ email, onClick }: { email: string; onClick: OnClick }) {
  const { t } = useTranslation();
  const group = usePeopleDetail({ email, scopes })?.mailGroupInfoRes;
  if (!group) return null;
  const localPart = parseAddr(email).isOk() ? email.slice(0, email.lastIndexOf('@')) : '';
  const name = (group.isOk() && group.value.name) || localPart;
  return (
    <IconButton
      size={24}
      title={t('contact.label.add.department.mailgroup')}
      icon={<EmailGroupIcon size={16} />}
      onClick={(event) => {
        // Keeps the click from also reaching handlers on the elements around the button.
        event.preventDefault();
        event.stopPropagation();
        onClick({ email, name });
      }}
    />
  );
}
