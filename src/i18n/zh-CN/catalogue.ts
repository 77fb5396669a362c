/*
 * Joins the simplified Chinese sections into one flat catalogue and declares which keys keep their
 * English text. That list starts from `NamesInEnglish`, which is shared between languages, loses
 * the names that Chinese does translate, and gains words that Chinese software leaves in English.
 * So `settings.models.provider.qwen` is taken off the list and needs a Chinese text, while
 * `shell.area.messages` is added to it and has no entry in the `shell` section. `Exclude` ignores
 * a key that isn't in the shared list, so a misspelt one in `NamesInChinese` has no effect and
 * gives no error.
 */
import { defineCatalogue } from '../defineCatalogue';
import type { NamesInEnglish } from '../leftToEnglish';
import { artifact } from './artifact';
import { auth } from './auth';
import { banner } from './banner';
import { chat } from './chat';
import { committee } from './committee';
import { common } from './common';
import { community } from './community';
import { connectors } from './connectors';
import { conversation } from './conversation';
import { datetime } from './datetime';
import { desktop } from './desktop';
import { desktopZibbo } from './desktopZibbo';
import { harrowFin } from './harrowFin';
import { image } from './image';
import { info } from './info';
import { infoPanel } from './infoPanel';
import { library } from './library';
import { mention } from './mention';
import { messages } from './messages';
import { messagesAgent } from './messagesAgent';
import { messagesCompose } from './messagesCompose';
import { messagesInteraction } from './messagesInteraction';
import { messagesPrototype } from './messagesPrototype';
import { modelDesc } from './modelDesc';
import { modelProfile } from './modelProfile';
import { modelSelector } from './modelSelector';
import { notebook } from './notebook';
import { notes } from './notes';
import { notification } from './notification';
import { onboarding } from './onboarding';
import { pagination } from './pagination';
import { pastedContent } from './pastedContent';
import { profile } from './profile';
import { project } from './project';
import { quickAsk } from './quickAsk';
import { reading } from './reading';
import { rightPanel } from './rightPanel';
import { screenshot } from './screenshot';
import { search } from './search';
import { settings } from './settings';
import { shell } from './shell';
import { shortcuts } from './shortcuts';
import { sidebar } from './sidebar';
import { slash } from './slash';
import { thinking } from './thinking';
import { toolInput } from './toolInput';
import { toolResult } from './toolResult';
import { upload } from './upload';
import { voice } from './voice';
import { web } from './web';
import { webLibrary } from './webLibrary';
import { webSearch } from './webSearch';
import { welcome } from './welcome';

/** Some providers, units and the product's cloud have Chinese names. */
type NamesInChinese =
  | 'model_selector.section.cloud'
  | 'settings.models.cloud_section'
  | 'settings.models.provider.qwen'
  | 'settings.models.provider.siliconflow'
  | 'settings.models.provider.volcengine'
  | 'settings.models.provider.zhipu'
  | 'settings.pet.size_value';

/** Keys that show their English text on purpose: names, and words that Chinese software writes in English. */
type LeftToEnglish =
  | Exclude<NamesInEnglish, NamesInChinese>
  | 'chat.input.context.tooltip_value'
  | 'chat.reply.assistant'
  | 'community.profile.username_placeholder'
  | 'connectors.category.crm'
  | 'info.context_usage.ratio'
  | 'info.usage.tokens'
  | 'messages.agent.nav'
  | 'messages.agent.provenance'
  | 'messages.agent.skills'
  | 'messages.prototype.agent'
  | 'notes.image.menu.quorvanel_url'
  | 'notes.inbox'
  | 'settings.general.artifacts'
  | 'shell.area.messages';

/**
 * `defineCatalogue` is called twice in a row because TypeScript can't infer some type arguments of
 * a call when others are written out: the first call takes `LeftToEnglish`, and the second can
 * infer the type of the texts. A new section needs both an import and a spread here. The spreads
 * share one flat set of keys, and for a key that occurs in two sections the later spread wins
 * without an error, which is why the keys of a section start with its own prefix.
 */
export const catalogue = defineCatalogue<LeftToEnglish>()({
  ...artifact,
  ...auth,
  ...banner,
  ...chat,
  ...committee,
  ...common,
  ...community,
  ...connectors,
  ...conversation,
  ...datetime,
  ...desktop,
  ...desktopZibbo,
  ...harrowFin,
  ...image,
  ...info,
  ...infoPanel,
  ...library,
  ...mention,
  ...messages,
  ...messagesAgent,
  ...messagesCompose,
  ...messagesInteraction,
  ...messagesPrototype,
  ...modelDesc,
  ...modelProfile,
  ...modelSelector,
  ...notebook,
  ...notes,
  ...notification,
  ...onboarding,
  ...pagination,
  ...pastedContent,
  ...profile,
  ...project,
  ...quickAsk,
  ...reading,
  ...rightPanel,
  ...screenshot,
  ...search,
  ...settings,
  ...shell,
  ...shortcuts,
  ...sidebar,
  ...slash,
  ...thinking,
  ...toolInput,
  ...toolResult,
  ...upload,
  ...voice,
  ...web,
  ...webLibrary,
  ...webSearch,
  ...welcome,
});
