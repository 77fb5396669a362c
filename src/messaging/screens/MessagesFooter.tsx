/*
 * Shows the user's handle, a form to set or change it, and a notice while the sync is in trouble.
 * The viewer, the sync status and the progress of a save come from the shared message store; local
 * state holds just whether the form was asked for and the text typed in it. A viewer without a
 * handle gets the form at once, and after that the button and the form take turns. Before the
 * viewer is loaded, neither of them is shown.
 */
import { type FormEvent, useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import type { LabelKey } from '../../i18n/translate';
import { Button } from '../../kit/Button';
import { AppIcon } from '../../kit/icons/AppIcon';
import { UserAvatar } from '../../kit/icons/UserAvatar';
import { useImStore } from '../imStore';
import './messagesSidebar.css';

/**
 * Keyed by the failure code of a save. HandleForm falls back to a generic message for a code that
 * has no entry here.
 */
const HANDLE_FAULTS: Record<string, LabelKey> = {
  IM_HANDLE_TAKEN: 'messages.handle.taken',
  IM_HANDLE_RESERVED: 'messages.handle.reserved',
  IM_HANDLE_COOLDOWN: 'messages.handle.cooldown',
  IM_HANDLE_INVALID: 'messages.handle.invalid',
};

/** The handle by which others find the user, and problems with the sync. Shown where Home has the account. */
export function MessagesFooter() {
  const viewer = useImStore((state) => state.viewer);
  // Matters only for a viewer who has a handle already, since the form is shown without one
  // regardless of this flag.
  const [isEditing, setIsEditing] = useState(false);
  const { t } = useLocale();
  return (
    <>
      <SyncNotice />
      {viewer && (isEditing || !viewer.handle) && (
        <HandleForm handle={viewer.handle ?? ''} onDone={() => setIsEditing(false)} />
      )}
      {viewer?.handle && !isEditing && (
        <button
          type="button"
          className="qv-profile-button"
          title={t('messages.handle.ready')}
          onClick={() => setIsEditing(true)}
        >
          <UserAvatar name={viewer.display_name} avatarUrl={viewer.avatar_url} size={26} />
          <span className="qv-truncate">@{viewer.handle}</span>
        </button>
      )}
    </>
  );
}

/** Shown only if the sync doesn't work. */
function SyncNotice() {
  const { t } = useLocale();
  const status = useImStore((state) => state.syncStatus);
  // NOT_FOUND means an unknown handle, not a problem with the connection. The code that looked it up reports it.
  const isMissing = useImStore((state) => state.syncFailure?.code === 'NOT_FOUND');
  // Being offline is reported whatever the last failure was. An error is reported unless its code
  // is NOT_FOUND, so 'error' with NOT_FOUND renders nothing, while 'offline' with NOT_FOUND still
  // shows the notice.
  if (status !== 'offline' && (status !== 'error' || isMissing)) return null;
  return (
    <div role="status" className="qv-notice qv-im-sync">
      <AppIcon name={status === 'offline' ? 'cloudOff' : 'warning'} size={15} />
      <span>{status === 'offline' ? t('messages.sync.offline') : t('messages.sync.error')}</span>
    </div>
  );
}

function HandleForm({ handle, onDone }: { handle: string; onDone: () => void }) {
  const { t } = useLocale();
  const isSaving = useImStore((state) => state.handleStatus === 'loading');
  // The failure counts only while the status is 'error'. One that is still in the store during a
  // later save is therefore not shown next to the busy button.
  const failure = useImStore((state) => (state.handleStatus === 'error' ? state.handleFailure : null));
  // The handle is just the starting value. If the prop changes while the form is open, the typed
  // text stays.
  const [name, setName] = useState(handle);
  const fault = failure && t(HANDLE_FAULTS[failure.code] ?? 'messages.error.generic');

  async function save(event: FormEvent) {
    event.preventDefault();
    // A falsy result keeps the form open with the text as typed, and the reason arrives through
    // the store as the failure read above.
    if (await useImStore.getState().updateHandle(name)) onDone();
  }

  return (
    <form
      className="qv-im-handle"
      onSubmit={save}
      onKeyDown={(event) => {
        // Escape needs a handle to go back to. With an empty one MessagesFooter would go on
        // showing the form anyway.
        if (event.key === 'Escape' && handle) onDone();
      }}
    >
      <b>{t('messages.handle.title')}</b>
      <p>{t('messages.handle.body')}</p>
      <input
        className="qv-field"
        value={name}
        maxLength={33}
        spellCheck={false}
        autoComplete="off"
        placeholder={t('messages.handle.placeholder')}
        aria-label={t('messages.handle.label')}
        aria-invalid={fault ? true : undefined}
        aria-describedby="qv-im-handle-fault"
        onChange={(event) => setName(event.target.value)}
      />
      <p id="qv-im-handle-fault" className="qv-field-error" role="alert">
        {fault}
      </p>
      <Button type="submit" variant="primary" size="small" busy={isSaving} disabled={!name.trim()}>
        {isSaving ? t('messages.handle.saving') : t('messages.handle.save')}
      </Button>
    </form>
  );
}
