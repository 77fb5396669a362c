/*
 * Draws a card about a model: its icon, name, provider, description, main abilities and id. The
 * caller decides where the card stands and handles the mouse entering and leaving it; HoverCard
 * puts it into the document body. The description is split into text and links, and these links
 * share one component with the provider's name, which falls back to plain text if there is no URL.
 */
import type { MouseEvent, ReactNode, Ref } from 'react';
import { ProviderIcon } from '../../../chat/models/ProviderIcon';
import { providerUiDisplayName } from '../../../chat/models/providerIdentity';
import { PROVIDER_ENTRIES } from '../../../chat/providers/providers';
import type { ModelDescriptor } from '../../../foundation/records/model';
import { formatTokenCapacity } from '../../../foundation/text/formatTokenCapacity';
import { useLocale } from '../../../i18n/localeStore';
import { AppIcon } from '../../../kit/icons/AppIcon';
import { HoverCard } from './HoverCard';
import { getModelDescription, openDescriptionLink, tokenizeModelDescription } from './modelDescription';
import './ProfileCard.css';

/**
 * Built once when the module loads. A provider without a site has an entry with the value
 * undefined, which reads the same as a missing entry.
 */
export const PROVIDER_SITE_URLS: ReadonlyMap<string, string | undefined> = new Map(
  PROVIDER_ENTRIES.map(([id, { siteUrl }]) => [id, siteUrl]),
);

interface ProfileCardProps {
  model: ModelDescriptor;
  /** In window pixels. */
  top: number;
  left: number;
  onMouseEnter: () => void;
  onMouseLeave: () => void;
  ref?: Ref<HTMLDivElement>;
}

/**
 * All props but the model go on to HoverCard, including the position, the mouse handlers and the
 * ref.
 */
export function ProfileCard({ model, ...cardProps }: ProfileCardProps) {
  const { t } = useLocale();
  const provider = providerUiDisplayName(model.provider);
  // Only models used with the user's own key get this general sentence. For others without a
  // description the text is empty, and the paragraph is left out.
  const ownKeyText = model.source === 'api-key' ? t('model_profile.desc_fallback', { provider }) : '';
  const description = getModelDescription(model.id) ?? ownKeyText;
  // A fact that doesn't apply gives false. These entries are filtered out before the join, so no
  // separator stands alone.
  const facts = [
    t('model_profile.meta.context', { size: formatTokenCapacity(model.maxTokens) }),
    model.supportsVision && t('model_profile.meta.vision'),
    model.modelKind === 'image' && t('model_profile.meta.image_gen'),
  ];

  return (
    <HoverCard {...cardProps} role="dialog" aria-label={model.displayName} className="qv-model-profile-card">
      <div className="qv-hover-card-head">
        <span className="qv-model-profile-tile">
          <ProviderIcon provider={model.provider} size={30} />
        </span>
        <div>
          <b className="qv-truncate">{model.displayName}</b>
          <CardLink url={PROVIDER_SITE_URLS.get(model.provider)} className="qv-model-profile-site">
            <AppIcon name="globe" size={12} />
            {provider}
          </CardLink>
        </div>
      </div>
      {description && (
        <p>
          {tokenizeModelDescription(description).map((token, index) =>
            token.type === 'text' ? (
              token.value
            ) : (
              // biome-ignore lint/suspicious/noArrayIndexKey: the parts of a text keep their order
              <CardLink key={index} url={token.url} className="qv-link">
                {token.text}
              </CardLink>
            ),
          )}
        </p>
      )}
      <div className="qv-model-profile-facts">{facts.filter(Boolean).join(' · ')}</div>
      <div className="qv-model-profile-id qv-truncate selectable">{model.id}</div>
    </HoverCard>
  );
}

interface CardLinkProps {
  /** Undefined for providers whose site is unknown. */
  url: string | undefined;
  className: string;
  children: ReactNode;
}

function CardLink({ url, className, children }: CardLinkProps) {
  // The class stays the same, so the text keeps its place in the layout without being a link.
  if (!url) return <span className={className}>{children}</span>;

  function open(event: MouseEvent) {
    // The link has a real href, so the browser would otherwise follow it in the app's own window.
    // openDescriptionLink takes over instead.
    event.preventDefault();
    // The check above doesn't narrow the type inside a function declaration, so TypeScript needs
    // it again.
    if (!url) return;
    const path = openDescriptionLink(url);
    if (path !== null) console.log(`[ProfileCard] Navigate to app route: ${path}`);
  }
  return (
    <a href={url} className={className} onClick={open}>
      {children}
    </a>
  );
}
