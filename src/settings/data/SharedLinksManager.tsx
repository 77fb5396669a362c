import { type ReactNode, useEffect, useState } from 'react';
import { isGone } from '../../foundation/api/isGone';
import { type SharedLink, sharesApi } from '../../foundation/api/sharesApi';
import { openExternalLink } from '../../foundation/device/runtime';
import { sharedLinksHelpUrl } from '../../foundation/siteLinks';
import { showToast } from '../../foundation/toastStore';
import { useLocale } from '../../i18n/localeStore';
import { Button } from '../../kit/Button';
import { ConfirmDialog } from '../../kit/dialogs/ConfirmDialog';
import { AppIcon } from '../../kit/icons/AppIcon';
import { TooltipIconButton } from '../../kit/tooltips/TooltipIconButton';
import './SharedLinksManager.css';

const SHARED_LINKS_PAGE_SIZE = 30;
const COPIED_MS = 1400;

interface Links {
  status: 'loading' | 'loaded' | 'error';
  items: SharedLink[];
  nextCursor: string | null;
  isLoadingMore: boolean;
}

const NOT_LOADED: Links = { status: 'loading', items: [], nextCursor: null, isLoadingMore: false };

/** Lists the public links to the user's conversations, and can delete them. */
export function SharedLinksManager({ onBack }: { onBack: () => void }) {
  const { t, locale } = useLocale();
  const [links, setLinks] = useState(NOT_LOADED);
  const [deleting, setDeleting] = useState<SharedLink | null>(null);
  const { status, items, nextCursor, isLoadingMore } = links;

  useEffect(() => {
    let isOpen = true;
    void sharesApi.list({ limit: SHARED_LINKS_PAGE_SIZE }).then((reply) => {
      if (!isOpen) return;
      // A response without any content counts as a success, too.
      if (!reply.success || !reply.data?.items) return setLinks({ ...NOT_LOADED, status: 'error' });
      const { items: first, next_cursor: cursor } = reply.data;
      setLinks({ status: 'loaded', items: first, nextCursor: cursor ?? null, isLoadingMore: false });
    });
    return () => {
      isOpen = false;
    };
  }, []);

  async function loadMore() {
    if (!nextCursor || isLoadingMore) return;
    setLinks({ ...links, isLoadingMore: true });
    const reply = await sharesApi.list({ limit: SHARED_LINKS_PAGE_SIZE, cursor: nextCursor });
    setLinks((current) => ({
      ...current,
      isLoadingMore: false,
      ...(reply.success &&
        reply.data?.items && {
          items: [...current.items, ...reply.data.items],
          nextCursor: reply.data.next_cursor ?? null,
        }),
    }));
  }

  async function remove({ id }: SharedLink) {
    setDeleting(null);
    if (!isGone(await sharesApi.delete(id))) return showToast(t('settings.data.share_revoke_failed'), 'error');
    setLinks((current) => ({ ...current, items: current.items.filter((link) => link.id !== id) }));
    showToast(t('settings.data.share_revoked'), 'success');
  }

  return (
    <>
      <h1 className="qv-page-title settings-subpage-title">
        <TooltipIconButton label={t('common.back')} icon="arrowLeft" iconSize={18} onClick={onBack} />
        {t('settings.data.shared_links')}
      </h1>
      <p className="settings-intro">
        {t('settings.data.shared_links_page_desc')}{' '}
        <button type="button" className="qv-link" onClick={() => openExternalLink(sharedLinksHelpUrl(locale))}>
          {t('common.learn_more')}
        </button>
      </p>
      <div className="settings-section-card">
        {status === 'loading' && (
          <CardState>
            <span className="shimmer">{t('settings.data.shares_loading')}</span>
          </CardState>
        )}
        {status === 'error' && <CardState>{t('settings.data.shares_error')}</CardState>}
        {status === 'loaded' && items.length === 0 && !nextCursor && (
          <CardState>{t('settings.data.shares_empty')}</CardState>
        )}
        {items.map((link) => (
          <SharedLinkRow key={link.id} link={link} onDelete={() => setDeleting(link)} />
        ))}
      </div>
      {nextCursor && (
        <div className="settings-more">
          <Button variant="quiet" busy={isLoadingMore} onClick={loadMore}>
            {t('settings.data.shares_load_more')}
          </Button>
        </div>
      )}
      <ConfirmDialog
        isOpen={deleting !== null}
        title={t('settings.data.share_delete_title')}
        message={t('settings.data.share_delete_message')}
        confirmLabel={t('common.delete')}
        cancelLabel={t('common.cancel')}
        danger
        onCancel={() => setDeleting(null)}
        onConfirm={() => deleting && remove(deleting)}
      />
    </>
  );
}

function CardState({ children }: { children: ReactNode }) {
  return (
    <div role="status" className="settings-card-state">
      {children}
    </div>
  );
}

function SharedLinkRow({ link, onDelete }: { link: SharedLink; onDelete: () => void }) {
  const { t, locale } = useLocale();
  const [isCopied, setIsCopied] = useState(false);
  const createdAt = Date.parse(link.created_at);
  const date = new Intl.DateTimeFormat(locale, { year: 'numeric', month: 'short', day: 'numeric' });

  async function copy() {
    try {
      await navigator.clipboard.writeText(link.url);
      setIsCopied(true);
      setTimeout(() => setIsCopied(false), COPIED_MS);
      showToast(t('settings.data.share_copied'), 'success');
    } catch {
      showToast(t('settings.data.copy_failed'), 'error');
    }
  }

  return (
    <div className="settings-share">
      <button type="button" className="settings-share-open" title={link.url} onClick={() => openExternalLink(link.url)}>
        <AppIcon name="link" size={15} />
        <span className="qv-truncate" dir="auto">
          {link.title || t('settings.data.share_untitled')}
        </span>
      </button>
      <time dateTime={link.created_at}>
        {Number.isNaN(createdAt) ? '' : t('settings.data.shared_on', { date: date.format(createdAt) })}
      </time>
      <TooltipIconButton
        label={isCopied ? t('settings.data.share_copied') : t('settings.data.share_copy')}
        icon={isCopied ? 'check' : 'copy'}
        className={isCopied ? 'qv-icon-button is-done' : 'qv-icon-button'}
        onClick={copy}
      />
      <TooltipIconButton
        label={t('settings.data.share_revoke')}
        icon="trash"
        className="qv-icon-button qv-icon-button--danger"
        onClick={onDelete}
      />
    </div>
  );
}
