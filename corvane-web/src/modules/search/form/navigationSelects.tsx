import { MailNavType } from 'corvane-interface';
import { Select } from '#web/components/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { buildFolderOptions, getNavTitle, NavTitle, useNavigation } from '../mailViews.ts';

interface SelectProps {
  id: string;
  value: string | undefined;
  onChange: (value: string | undefined) => void;
}

type Option = { value: string; label: string; depth?: number };

const flatten = (folders: ReturnType<typeof buildFolderOptions>, depth = 0): Option[] =>
  folders.flatMap(({ id, name, children }) => [
    { value: id, label: name, depth },
    ...flatten(children, depth + 1),
  ]);

function NavigationSelect({
  navType,
  onChange,
  ...select
}: SelectProps & { navType: MailNavType; options: Option[]; placeholder: string }) {
  return (
    <Select
      {...select}
      allowClear
      showSearch={{ optionFilterProp: 'label' }}
      popupMatchSelectWidth={240}
      labelRender={() => <NavTitle navType={navType} navId={select.value} />}
      optionRender={({ data: { label, depth = 0 } }) => (
        <span style={{ paddingInlineStart: depth * 16 }}>{label}</span>
      )}
      onChange={(value) => onChange(value)}
    />
  );
}

export function FolderSelect(props: SelectProps) {
  const { t } = useTranslation();
  const { navigationData } = useNavigation();
  const navType = MailNavType.Folder;
  const folders = buildFolderOptions(
    navigationData.folders,
    (navId) => getNavTitle({ navType, navId }, navigationData, t),
    { enableSystemFolder: true, enablePopFolder: true },
  );
  return (
    <NavigationSelect
      {...props}
      navType={navType}
      options={flatten(folders)}
      placeholder={t('search.folder.all')}
    />
  );
}

export function TagSelect(props: SelectProps) {
  const { t } = useTranslation();
  const { navigationData } = useNavigation();
  const navType = MailNavType.Tag;
  const options = navigationData.tags.map(({ id }) => ({
    value: id,
    label: getNavTitle({ navType, navId: id }, navigationData, t),
  }));
  return (
    <NavigationSelect
      {...props}
      navType={navType}
      options={options}
      placeholder={t('search.any')}
    />
  );
}
