/*
 * Puts the brand logo next to the translated app name, plus a caption if one is given. Without a
 * logo source from useBrandLogoSrc it falls back to a ProviderIcon of the same size.
 */
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import { useLocale } from '../../i18n/localeStore';
import { useBrandLogoSrc } from './useBrandLogoSrc';
import './ShareBrand.css';

/** The app's logo and name on a shared card or document. */
export function ShareBrand({ size, caption }: { size: number; caption?: string }) {
  const { t } = useLocale();
  const logo = useBrandLogoSrc();
  // The corner radius grows with the logo: a size of 36 gives 36 / 4.5 = 8 pixels.
  return (
    <div className="qv-share-brand">
      {logo ? (
        <img src={logo} alt="" width={size} height={size} style={{ borderRadius: size / 4.5 }} />
      ) : (
        <ProviderIcon provider="zibbo" size={size} />
      )}
      <div>
        <b>{t('chat.share_card.brand_name')}</b>
        {caption && <small>{caption}</small>}
      </div>
    </div>
  );
}
