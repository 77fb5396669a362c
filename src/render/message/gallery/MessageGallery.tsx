/*
 * Draws sample messages on one page, grouped by shelves, so that their states can be seen side by
 * side without a provider or a saved conversation. Small helpers build the content blocks and
 * attachments, and sampleMessage fills in the other fields of each message. Everything is passed
 * to MessageBubble as props, apart from one HTML page that is drawn directly. The accessibility
 * test clicks and looks for some of these texts, so a change to a label or a duration here can
 * break it.
 */
import type { ReactNode } from 'react';
import { BRANCH_MARKER_PREFIX } from '../../../chat/branchOf';
import type { Attachment } from '../../../foundation/records/attachment';
import type { ContentBlock } from '../../../foundation/records/contentBlock';
import { HtmlArtifactPreview } from '../../blocks/drawings/HtmlArtifactPreview';
import { MessageBubble } from '../MessageBubble';
import {
  SAMPLE_ANSWER,
  SAMPLE_DIAGRAM,
  SAMPLE_DRAWING,
  SAMPLE_PAGE,
  SAMPLE_THOUGHTS,
  sampleMessage,
  sampleSearch,
} from './sampleMessages';
import './MessageGallery.css';

/**
 * The id comes from the length of the text, so two texts of equal length in one message would
 * share an id.
 */
const text = (content: string, isStreaming = false): ContentBlock => ({
  type: 'text',
  blockId: `text-${content.length}`,
  text: content,
  isStreaming,
});
/**
 * Thoughts that are still streaming have no duration yet. The 6200 ms of finished ones appear as
 * "Thought for 6.2s", the name by which the test finds the button.
 */
const thinking = (isStreaming: boolean): ContentBlock => ({
  type: 'thinking',
  blockId: 'thinking',
  text: SAMPLE_THOUGHTS,
  isStreaming,
  durationMs: isStreaming ? 0 : 6200,
});
/**
 * The input is a JSON string, as the block type wants it, and not an object. The label also serves
 * as the id, so the calls within one message need different labels.
 */
const toolUse = (status: 'running' | 'complete' | 'error', label: string, input: object): ContentBlock => ({
  type: 'tool_use',
  blockId: label,
  toolName: label,
  category: 'mcp',
  connectorSlug: 'notion',
  input: JSON.stringify(input),
  label,
  status,
});
/**
 * In the samples, each result stands directly after the call that it belongs to. The id depends on
 * the length of the output, so results in one message should differ in length.
 */
const toolResult = (output: string, isError = false): ContentBlock => ({
  type: 'tool_result',
  blockId: `result-${output.length}`,
  toolId: '',
  output,
  isError,
  durationMs: 820,
});

/**
 * Draws a gradient of the given size as a data URL, so the gallery loads no image files. The
 * encoding is needed because a bare "#", as in the colours, would start the URL's fragment and cut
 * the drawing off. The byte size is a fixed sample value and doesn't follow from the drawing.
 */
const picture = (id: string, width: number, height: number): Attachment => ({
  id,
  fileName: `${id}.svg`,
  mimeType: 'image/svg+xml',
  sizeBytes: 20_400,
  url: `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><defs><linearGradient id="g" x2="1" y2="1"><stop stop-color="#d8a15a"/><stop offset="1" stop-color="#3f5d6b"/></linearGradient></defs><rect width="100%" height="100%" fill="url(#g)"/></svg>`,
  )}`,
  thumbnailBase64: null,
  width,
  height,
});
/**
 * An attachment without width and height. Its data URL has no content, so only its name, type and
 * size matter here.
 */
const file = (fileName: string, mimeType: string): Attachment => ({
  id: fileName,
  fileName,
  mimeType,
  sizeBytes: 48_300,
  url: 'data:text/plain,',
  thumbnailBase64: null,
});

/**
 * Repeated six times to show how a bubble deals with a long question.
 */
const LONG_QUESTION =
  'Please compare both for the numbers of our clinic, and say which of them belongs on the sign. '.repeat(6);
/**
 * Sixteen lines of output, with the error in the middle, to show how a long result is drawn.
 */
const LOG = `$ npm run build
src/chat/chatStore.ts 12 KB, done in 420 ms
warning: 2 files are not used
error: "median" is not exported by src/stats/index.ts
${'at loadModule (src/loader.ts)\n'.repeat(12)}`;

/** Shows every kind of message in its states, for work on their design. */
export function MessageGallery() {
  // Some samples are broken on purpose. The drawing on its way is cut after 300 characters, which
  // leaves its fence and its SVG open, as in the middle of a stream. The later "no drawing" fence
  // holds no SVG, and the diagram after it lacks a closing bracket, so it shows the error text
  // that the test waits for. The script in the HTML page writes its own origin below the heading,
  // which makes visible where the preview runs. The last system message carries its data as JSON
  // after the branch prefix.
  return (
    <main className="message-gallery">
      <h1 className="qv-visually-hidden">Messages</h1>
      <Shelf title="A question and its answer">
        <MessageBubble
          message={sampleMessage({ role: 'user', content: 'When does the median say more than the mean?' })}
        />
        <MessageBubble
          message={sampleMessage({
            content: SAMPLE_ANSWER,
            contentBlocks: [thinking(false), sampleSearch({}), text(SAMPLE_ANSWER)],
          })}
          isLatestSettledAssistant
        />
      </Shelf>

      <Shelf title="On its way">
        <MessageBubble message={sampleMessage({ status: 'streaming' })} isActivelyStreaming />
        <MessageBubble
          message={sampleMessage({ status: 'streaming', contentBlocks: [thinking(true)] })}
          isActivelyStreaming
        />
        <MessageBubble
          message={sampleMessage({
            status: 'streaming',
            contentBlocks: [thinking(false), sampleSearch({ status: 'searching' })],
          })}
          isActivelyStreaming
        />
        <MessageBubble
          message={sampleMessage({
            status: 'streaming',
            contentBlocks: [sampleSearch({ status: 'searching', queries: [], sources: [] })],
          })}
          isActivelyStreaming
        />
        <MessageBubble
          message={sampleMessage({
            status: 'streaming',
            contentBlocks: [
              toolUse('complete', 'Search pages', { query: 'waiting times', limit: 5, filter: { archived: false } }),
              toolResult('Found 3 pages'),
              toolUse('running', 'Read page', { id: 'a81c' }),
            ],
          })}
          isActivelyStreaming
        />
        <MessageBubble
          message={sampleMessage({
            status: 'streaming',
            content: `Here is a drawing.\n\n${SAMPLE_DRAWING.slice(0, 300)}`,
          })}
          isActivelyStreaming
        />
      </Shelf>

      <Shelf title="Tools">
        <MessageBubble
          message={sampleMessage({
            contentBlocks: [
              toolUse('complete', 'Run build', { command: 'npm run build' }),
              toolResult(LOG),
              toolUse('error', 'Send message', { channel: '#clinic', text: 'Half of you wait less than 18 minutes.' }),
              toolResult('error: you are not a member of #clinic', true),
              text('The build has one error, and I may not write to that channel.'),
            ],
          })}
        />
      </Shelf>

      <Shelf title="Drawings, diagrams and pages">
        <MessageBubble
          message={sampleMessage({
            modelId: 'claude-fable-5',
            content: [SAMPLE_DRAWING, SAMPLE_DIAGRAM, SAMPLE_PAGE].join('\n\n'),
          })}
        />
        <MessageBubble
          message={sampleMessage({
            content: '```svg artifact\nno drawing\n```\n\n```mermaid artifact\nflowchart LR\n  A[Look --> B\n```',
          })}
        />
        <div className="message-gallery-page">
          <HtmlArtifactPreview html="<h1>A page</h1><script>document.body.append(origin)</script>" streaming={false} />
        </div>
      </Shelf>

      <Shelf title="Ended otherwise">
        <MessageBubble message={sampleMessage({ status: 'stopped', content: 'The median is' })} />
        <MessageBubble
          message={sampleMessage({ status: 'error', content: 'Error: The provider is overloaded (529).' })}
        />
        <MessageBubble message={sampleMessage({ status: 'error', content: 'The first half of an answer' })} />
      </Shelf>

      <Shelf title="Attachments, pictures and lines between messages">
        <MessageBubble
          message={sampleMessage({
            role: 'user',
            content: LONG_QUESTION,
            attachments: [
              picture('scan', 800, 600),
              picture('chart', 400, 900),
              file('waits.csv', 'text/csv'),
              file('report.pdf', 'application/pdf'),
              file('archive.zip', 'application/zip'),
            ],
          })}
        />
        <MessageBubble
          message={sampleMessage({
            role: 'system',
            content: 'Switched to Gemini 3.1 Pro',
            modelId: 'cloud-gemini-3.1-pro',
          })}
        />
        <MessageBubble
          message={sampleMessage({ modelId: 'grok-imagine-image', attachments: [picture('waiting room', 1024, 768)] })}
        />
        <MessageBubble
          message={sampleMessage({
            modelId: null,
            attachments: [picture('a', 512, 512), picture('b', 512, 512), picture('c', 512, 300)],
          })}
        />
        <MessageBubble
          message={sampleMessage({
            role: 'system',
            content: `${BRANCH_MARKER_PREFIX}{"sourceId":"other","sourceTitle":"Median vs. mean for skewed data"}`,
          })}
        />
      </Shelf>
    </main>
  );
}

/**
 * A titled group. The samples are its children, so they appear in the order in which they are
 * written above.
 */
function Shelf({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section>
      <h2 className="qv-menu-heading">{title}</h2>
      {children}
    </section>
  );
}
