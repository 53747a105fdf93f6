import { SideDrawer } from '../SideDrawer.tsx';

export function NewFeatureDrawer({
  url,
  ...drawer
}: {
  open: boolean;
  title: string;
  url: string;
  onClose: () => void;
}) {
  return (
    <SideDrawer {...drawer} width={480} padding={0}>
      <iframe
        src={url}
        title={drawer.title}
        sandbox="allow-scripts allow-popups"
        style={{ display: 'block', width: '100%', height: '100%', border: 0 }}
      />
    </SideDrawer>
  );
}
