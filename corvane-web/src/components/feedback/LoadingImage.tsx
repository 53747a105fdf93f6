import { useTranslation } from '#web/hooks/useTranslation.ts';
import { assetsResolver } from '#web/service/assets/index.ts';

export function LoadingImage({ size }: { size: number }) {
  const { t } = useTranslation();
  const src = assetsResolver.resolve('image/loading.gif');
  return <img src={src} width={size} height={size} alt={t('misctext.loading')} />;
}
