import { CloseIcon, LineArrowRightIcon } from 'corvane-component';
import { useState } from 'react';
import { styled } from 'styled-components';
import { CorVaneModal } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { ChosenList, ChosenRow } from '../picker/ChosenList.tsx';
import { ColumnHeader, Columns, ListColumn, TreeColumn } from '../picker/pickerLayout.ts';
import { DepartmentsTree } from './DepartmentsTree.tsx';
import { RootDepartmentIdSymbol } from './departmentId.ts';

export type SelectedDepartments = readonly { id: string; name: string }[];

const Boxes = styled.div`
  display: grid;
  grid-template-columns: minmax(0, 1fr) auto minmax(0, 1fr);
  align-items: center;
  gap: 12px;

  > svg {
    color: ${({ theme }) => theme.colorTextTertiary};
  }
`;

function DepartmentItem({ name, onRemove }: { name: string; onRemove: () => void }) {
  return <ChosenRow name={name} removeIcon={<CloseIcon size={16} />} onRemove={onRemove} />;
}

function DepartmentsSelectWithBoxes({
  value,
  onChange,
}: {
  value: SelectedDepartments;
  onChange: (departments: SelectedDepartments) => void;
}) {
  const { t } = useTranslation();
  return (
    <Boxes>
      <Columns>
        <TreeColumn>
          <DepartmentsTree
            rootNodeName={t('contact.label.org.contact.people')}
            rootNodeDepartmentId={RootDepartmentIdSymbol}
            expandRootNodeDefault
            onDepartmentSelect={({ id, name }) => {
              if (id === RootDepartmentIdSymbol || value.some((it) => it.id === id)) return;
              onChange([...value, { id, name }]);
            }}
          />
        </TreeColumn>
      </Columns>
      <LineArrowRightIcon size={16} />
      <Columns>
        <ListColumn>
          <ColumnHeader aria-live="polite">
            {t('setting.mailSetting.mailFilterRule.departmentSelect.resultBox.label')}{' '}
            <span className="desc">({value.length})</span>
          </ColumnHeader>
          <ChosenList
            items={value}
            emptyText={t('people.picker.noDepartments')}
            getKey={({ id }) => id}
            renderItem={({ id, name }) => (
              <DepartmentItem
                name={name}
                onRemove={() => onChange(value.filter((it) => it.id !== id))}
              />
            )}
          />
        </ListColumn>
      </Columns>
    </Boxes>
  );
}

export function DepartmentsSelectModal({
  defaultSelectedDepartments = [],
  onOk,
  onCancel,
}: {
  defaultSelectedDepartments?: SelectedDepartments;
  onOk: (departments: SelectedDepartments) => void;
  onCancel: () => void;
}) {
  const { t } = useTranslation();
  const [departments, setDepartments] = useState(defaultSelectedDepartments);
  const title = t('setting.mailSetting.mailFilterRule.departmentSelect.modal.title');
  return (
    <CorVaneModal
      open
      size="L"
      titleOption={{ title, closable: true }}
      onOk={() => onOk(departments)}
      onCancel={onCancel}
    >
      <DepartmentsSelectWithBoxes value={departments} onChange={setDepartments} />
    </CorVaneModal>
  );
}
