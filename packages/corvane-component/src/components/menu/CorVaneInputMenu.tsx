import { menuDefaults } from '../dropdown/menuDefaults.tsx';
import { CorVaneMenu, type CorVaneMenuProps } from './CorVaneMenu.ts';
import { useInputMenu } from './inputMenuContext.ts';

/** A menu whose submenus may hold input panels; the dropdown around decides what opens and closes. */
export function CorVaneInputMenu({ onOpenChange, onClick, ...others }: CorVaneMenuProps) {
  const host = useInputMenu();
  return (
    <CorVaneMenu
      {...menuDefaults}
      {...others}
      {...(host && { openKeys: host.openKeys })}
      onOpenChange={(wanted) => {
        const keys = host ? host.onOpenChange(wanted) : wanted;
        if (keys) onOpenChange?.(keys);
      }}
      onClick={(item) => {
        onClick?.(item);
        host?.close();
      }}
    />
  );
}
