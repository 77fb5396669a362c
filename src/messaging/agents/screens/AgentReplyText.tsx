import { MarkdownContent } from '../../../render/markdown/MarkdownContent';
import { MessageContent } from '../../screens/thread/MessageContent';
import type { ImContent, RichText } from '../../wire/imContent';
import './AgentMessage.css';

/** Models write Markdown. Images in it load only after a click, because the model may have invented their URLs. */
export function AgentReplyText({ content }: { content: ImContent }) {
  return content.parts.map((part) => {
    const { text, entities } = (part.payload ?? {}) as RichText;
    const isMarkdown = part.type === 'rich_text' && part.version === 1 && entities.length === 0;
    if (!isMarkdown) return <MessageContent key={part.id} content={{ ...content, parts: [part] }} />;
    return (
      <div key={part.id} dir="auto" className="qv-agent-reply">
        <MarkdownContent content={text} fontSize={14} codeActions="portable" />
      </div>
    );
  });
}
