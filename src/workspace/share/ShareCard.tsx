/*
 * Lays out the picture that ShareCardModal previews and exports: the quote with the model's byline
 * above, and a footer with the question, the brand and a QR code. It keeps no state of its own.
 * The theme arrives as a prop and reaches the root element as inline styles from cardColors, so a
 * change of theme is just another render.
 */
import type { Ref } from 'react';
import { ProviderIcon } from '../../chat/models/ProviderIcon';
import { shareCardReferralUrl } from '../../foundation/siteLinks';
import { useLocale } from '../../i18n/localeStore';
import { QrCode } from '../../kit/QrCode';
import type { ShareCardTheme } from '../../render/message/actions/shareCardThemes';
import { cardColors } from './cardColors';
import { quoteFontSize } from './quoteFontSize';
import { ShareBrand } from './ShareBrand';
import { ShareCardBody } from './ShareCardBody';
import './ShareCard.css';

interface ShareCardProps {
  /**
   * Has to end up on the root element, because ShareCardModal both measures this element and draws
   * the image from it.
   */
  ref: Ref<HTMLDivElement>;
  /** Markdown. */
  quote: string;
  /**
   * Null or an empty string leaves the paragraph out of the footer.
   */
  question: string | null;
  modelProvider: string;
  modelName: string;
  theme: ShareCardTheme;
}

/** The card that is saved as an image. */
export function ShareCard({ ref, quote, question, modelProvider, modelName, theme }: ShareCardProps) {
  const { t, locale } = useLocale();
  // A theme with a transparent logoTile gets the bare icon at 24 pixels; otherwise the icon
  // shrinks to 20 and the span around it gets the is-tile class.
  const hasTile = theme.logoTile !== 'transparent';
  return (
    <div ref={ref} data-theme={theme.isDark ? 'dark' : 'light'} className="qv-share-card" style={cardColors(theme)}>
      <div className="qv-share-card-frame">
        <div className="qv-share-card-upper">
          <div className={`qv-share-card-quote is-${theme.quoteStyle}`}>
            <ShareCardBody markdown={quote} fontSize={quoteFontSize(quote)} />
          </div>
          <div className="qv-share-card-byline">
            <span className={hasTile ? 'qv-share-card-logo is-tile' : 'qv-share-card-logo'}>
              <ProviderIcon provider={modelProvider} size={hasTile ? 20 : 24} />
            </span>
            <div>
              <b className="qv-truncate">{modelName}</b>
              <small>{t('chat.share_card.via_brand')}</small>
            </div>
          </div>
        </div>
        <footer>
          <div>
            {question && <p dir="auto">{question}</p>}
            <ShareBrand size={36} caption={t('chat.share_card.scan_caption')} />
          </div>
          <div className="qv-share-qr">
            <QrCode text={shareCardReferralUrl(locale)} level="M" quietZone={0} />
          </div>
        </footer>
      </div>
    </div>
  );
}
