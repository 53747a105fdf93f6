/*
 * Centres a loading image with the `status` role, 32 pixels by default and 20 for tables.
 */
import { CentringWrapper, LoadingImage } from '#web/components/index.ts';

export const Loading = ({ size = 32 }: { size?: number }) => (
  <CentringWrapper role="status" style={{ padding: 12 }}>
    <LoadingImage size={size} />
  </CentringWrapper>
);

export const TableLoading = () => <Loading size={20} />;
