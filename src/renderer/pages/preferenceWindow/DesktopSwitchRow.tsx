import { Checkbox } from 'antd';
import { useEffect, useState } from 'react';
import type { DesktopSwitch } from '#common/bridge/preference.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { norvo } from '../../norvo.ts';

/** Shows a switch of the desktop, and sets it. */
export function DesktopSwitchRow({ name }: { name: DesktopSwitch }) {
  const { t } = useTranslation();
  const [isOn, setIsOn] = useState<boolean>();

  useEffect(() => {
    void norvo.preference.getSwitch(name).then(setIsOn);
  }, [name]);

  async function change(wanted: boolean) {
    await norvo.preference.setSwitch(name, wanted);
    setIsOn(await norvo.preference.getSwitch(name));
  }

  return (
    <Checkbox
      checked={isOn ?? false}
      disabled={isOn === undefined}
      onChange={({ target }) => change(target.checked)}
    >
      {t(`preference.${name}`)}
    </Checkbox>
  );
}
