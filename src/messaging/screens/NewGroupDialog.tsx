/*
 * Creates a group in two steps within one form: choosing the members and then giving a title. The
 * dialog component owns the chosen people, the title and the state of the request, while
 * ChooseMembers and NameGroup edit or show them through props. Members come from the list of known
 * people or from a lookup by exact handle in the message store. The second submit sends the title
 * and the handles to createGroup, and then either opens the new conversation or shows an error
 * with everything still filled in.
 */
import { type Dispatch, type FormEvent, type SetStateAction, useId, useState } from 'react';
import { useLocale } from '../../i18n/localeStore';
import { AppIcon } from '../../kit/AppIcon';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/Dialog';
import { SearchField } from '../../kit/SearchField';
import { useImStore } from '../imStore';
import type { ImActor } from '../wire/actors';
import { ActorAvatar } from './ActorAvatar';
import { notFoundText } from './conversationTexts';
import { closeDialog, leaveDialogFor } from './messagesScreen';
import { PersonRow } from './PersonRow';
import { ROLE_LABELS } from './ServiceLine';
import { useKnownPeople } from './useKnownPeople';
import './dialogs.css';

const TITLE_MAX_LENGTH = 128;

/** First who belongs to the group, then what it is called. */
export function NewGroupDialog() {
  const { t } = useLocale();
  const titleId = useId();
  const [step, setStep] = useState<1 | 2>(1);
  // Held here and not in ChooseMembers, which is unmounted in the second step. Going back
  // therefore finds the same people chosen, though the search text starts empty again.
  const [chosen, setChosen] = useState<ImActor[]>([]);
  const [title, setTitle] = useState('');
  const [state, setState] = useState<'idle' | 'creating' | 'failed'>('idle');

  async function next(event: FormEvent) {
    event.preventDefault();
    // Both steps share the form's submit. In the first one it only moves on, and nothing is sent.
    if (step === 1) return setStep(2);
    setState('creating');
    // The group is created by handle, so an actor whose handle is null is dropped: 'ann', null and
    // 'bob' give two handles.
    const handles = chosen.flatMap(({ handle }) => handle ?? []);
    const conversationId = await useImStore.getState().createGroup(title.trim(), handles);
    // Leaving 'creating' frees the button, so submitting again is the way to retry.
    if (!conversationId) return setState('failed');
    // The request may have outlasted the dialog, which is why the helper is told which dialog the
    // id belongs to.
    leaveDialogFor('group', conversationId);
  }

  // With holdsInput a click on the backdrop doesn't close the dialog, so the choices aren't lost
  // by a slip. Escape and the cancel button still close it.
  return (
    <Dialog labelledBy={titleId} width={420} className="qv-im-dialog is-steps" holdsInput onClose={closeDialog}>
      <form onSubmit={next}>
        <p className="qv-dialog-step">{t('messages.group.step', { current: step, total: 2 })}</p>
        <h2 id={titleId} className="qv-dialog-title">
          {t('messages.group.new_title')}
        </h2>
        {step === 1 ? (
          <ChooseMembers chosen={chosen} onChange={setChosen} />
        ) : (
          <NameGroup chosen={chosen} title={title} onTitle={setTitle} />
        )}
        <p className="qv-field-error qv-im-fault" role="alert">
          {state === 'failed' && t('messages.group.create_failed')}
        </p>
        <div className="qv-dialog-actions">
          {step === 2 && (
            <Button variant="quiet" className="is-start" onClick={() => setStep(1)}>
              {t('messages.group.back')}
            </Button>
          )}
          <Button onClick={closeDialog}>{t('common.cancel')}</Button>
          <Button
            type="submit"
            variant="primary"
            busy={state === 'creating'}
            disabled={step === 1 ? chosen.length === 0 : !title.trim()}
          >
            {step === 1
              ? t('messages.group.next')
              : state === 'creating'
                ? t('messages.group.creating')
                : t('messages.group.create')}
          </Button>
        </div>
      </form>
    </Dialog>
  );
}

interface ChooseMembersProps {
  chosen: ImActor[];
  /**
   * A state setter and not a plain callback, because addByHandle needs the form that takes a
   * function of the current list.
   */
  onChange: Dispatch<SetStateAction<ImActor[]>>;
}

function ChooseMembers({ chosen, onChange }: ChooseMembersProps) {
  const { t } = useLocale();
  const [query, setQuery] = useState('');
  const [fault, setFault] = useState('');
  const people = useKnownPeople(query);
  // Compares ids, since the same person can come as different objects from the known people and
  // from a lookup.
  const isChosen = ({ id }: ImActor) => chosen.some((actor) => actor.id === id);
  // Someone new goes to the end, so the chosen people are shown in the order in which they were
  // picked.
  const toggle = (actor: ImActor) =>
    onChange(isChosen(actor) ? chosen.filter(({ id }) => id !== actor.id) : [...chosen, actor]);
  // An empty result, also from a lone '@', means there is no handle to look up; the row for adding
  // one is then hidden.
  const handle = query.trim().replace(/^@/, '');
  const isExactlyKnown = people.some((actor) => actor.handle?.toLowerCase() === handle.toLowerCase());

  // Used by Enter as well as by the row for an exact handle. Several lookups may be under way at
  // once, so what follows the await must not rely on the list or the text from the render that
  // started it.
  async function addByHandle() {
    const actor = await useImStore.getState().resolveGroupParticipant(handle);
    // Users can't add themselves, because they belong to the group anyway. That case has its own
    // text, apart from the one for a lookup that found nobody.
    if (!actor || actor.is_you) return setFault(actor ? t('messages.direct.not_found') : notFoundText());
    // The user may have chosen others and typed on while the name was looked up.
    onChange((current) => (current.some(({ id }) => id === actor.id) ? current : [...current, actor]));
    // Clears the field only if it still holds the text that was looked up. If the user has typed
    // 'bob' while 'ann' was being fetched, 'bob' stays.
    setQuery((current) => (current === query ? '' : current));
  }

  return (
    <>
      <p className="qv-dialog-message">{t('messages.group.members_body')}</p>
      <SearchField
        value={query}
        onChange={(text) => {
          setQuery(text);
          setFault('');
        }}
        placeholder={t('messages.group.search_people')}
        data-initial-focus
        onKeyDown={(event) => {
          // With nothing to look up, Enter isn't intercepted and is left to the form, which goes
          // on to the title if somebody has been chosen. An Enter that ends a composition is not
          // taken as a choice either.
          if (event.key !== 'Enter' || event.nativeEvent.isComposing || !handle) return;
          // Otherwise the same key press would submit the form and leave this step with the typed
          // name still unresolved.
          event.preventDefault();
          // Enter acts on a listed person only if there is just one, so it is clear who is meant.
          // With none, or with several of whom nobody has exactly this handle, it looks the handle
          // up. With several and an exact match among them it does nothing, and the user picks a
          // row.
          const [only, ...others] = people;
          if (only && others.length === 0) toggle(only);
          else if (!isExactlyKnown) void addByHandle();
        }}
      />
      {/* The row that shows it is a button, from which nothing is read out by itself. */}
      <p role="alert" className="qv-visually-hidden">
        {fault}
      </p>
      {chosen.length > 0 && (
        <div className="qv-chosen">
          {chosen.map((actor) => (
            <span key={actor.id}>
              <ActorAvatar actor={actor} size={20} />
              {actor.display_name.split(' ')[0]}
              <button
                type="button"
                className="qv-icon-button"
                aria-label={`${t('messages.group.remove_exact_handle')}: ${actor.display_name}`}
                onClick={() => toggle(actor)}
              >
                <AppIcon name="close" size={12} strokeWidth={2} />
              </button>
            </span>
          ))}
        </div>
      )}
      <div className="qv-people qv-im-people">
        {people.map((actor) => (
          <PersonRow key={actor.id} actor={actor} isChosen={isChosen(actor)} onClick={() => toggle(actor)}>
            <input
              type="checkbox"
              className="qv-checkbox"
              tabIndex={-1}
              readOnly
              checked={isChosen(actor)}
              aria-hidden
            />
          </PersonRow>
        ))}
        {handle && !isExactlyKnown && (
          <button type="button" className="qv-person qv-person--new" onClick={addByHandle}>
            <span className="qv-avatar qv-avatar--new" style={{ width: 28, height: 28 }}>
              <AppIcon name="userPlus" size={15} strokeWidth={1.8} />
            </span>
            <b>{t('messages.group.add_exact_handle', { handle: `@${handle}` })}</b>
            <small>{fault || t('messages.group.exact_handle_hint')}</small>
            <i />
          </button>
        )}
      </div>
    </>
  );
}

interface NameGroupProps {
  chosen: ImActor[];
  title: string;
  /**
   * Gets the text as typed. Trimming is left to the submit, so spaces between words can be entered
   * normally.
   */
  onTitle: (title: string) => void;
}

function NameGroup({ chosen, title, onTitle }: NameGroupProps) {
  const { t } = useLocale();
  // The viewer isn't part of the chosen people, so they get a row of their own as the owner, and
  // the member count adds one for them: two chosen people make a group of 3.
  const viewer = useImStore((state) => state.viewer);
  return (
    <>
      <p className="qv-dialog-message">{t('messages.group.review_body')}</p>
      <label className="qv-field-label">
        {t('messages.group.title_label')}
        <input
          className="qv-field"
          // biome-ignore lint/a11y/noAutofocus: the step before has asked for it
          autoFocus
          value={title}
          maxLength={TITLE_MAX_LENGTH}
          placeholder={t('messages.group.title_placeholder')}
          onChange={(event) => onTitle(event.target.value)}
        />
      </label>
      <h3 className="qv-group-info-title">{t('messages.group.member_count', { count: chosen.length + 1 })}</h3>
      <div className="qv-people qv-im-people">
        {viewer && (
          <PersonRow actor={viewer}>
            <span className="qv-person-role">{t(ROLE_LABELS.owner)}</span>
          </PersonRow>
        )}
        {chosen.map((actor) => (
          <PersonRow key={actor.id} actor={actor} />
        ))}
      </div>
    </>
  );
}
