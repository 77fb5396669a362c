/**
 * Maps model ids to one short description each, under the key 'model_desc.' plus the id. Ids may
 * hold dots and capitals, as in 'model_desc.gpt-5.6-sol' or 'model_desc.MiniMax-M3', so a lookup
 * has to take everything after the first dot as the id and keep its case. Many models stand here
 * twice, with and without the 'cloud-' prefix and with the same text, so a change to one usually
 * belongs in both. The prefix alone doesn't pair them all: 'cloud-gemini-3.1-pro' matches
 * 'gemini-3.1-pro-preview'. Many texts hold a Markdown link, which shows as raw brackets unless it
 * is rendered.
 */
export const modelDesc = {
  'model_desc.cloud-doubao-seed-2.1-pro': "ByteDance's flagship for reasoning, coding, tools and vision. 256K context.",
  'model_desc.cloud-doubao-seed-2.1-turbo': 'A fast, economical ByteDance model for everyday tasks. 128K context.',
  'model_desc.cloud-claude-opus-4-8':
    'Claude Opus 4.8 by [Anthropic](https://www.anthropic.com). For complex analysis and coding. 1M context.',
  'model_desc.cloud-claude-sonnet-4-6':
    'Claude Sonnet 4.6 by [Anthropic](https://www.anthropic.com). Balances intelligence and speed for everyday work. 1M context.',
  'model_desc.cloud-claude-haiku-4-5':
    'Claude Haiku 4.5 by [Anthropic](https://www.anthropic.com). Very fast, best for simple tasks. 200K context.',
  'model_desc.cloud-gpt-6-astra':
    'GPT-6 Astra by [OpenAI](https://openai.com). For demanding reasoning and long, multi-step work. 1.05M context, 128K output.',
  'model_desc.cloud-gpt-5.6-sol':
    'GPT-5.6 Sol by [OpenAI](https://openai.com). For the hardest reasoning, coding and multi-step work. 1M context.',
  'model_desc.cloud-gpt-5.6-terra':
    'GPT-5.6 Terra by [OpenAI](https://openai.com). Balanced quality for everyday work. 1M context.',
  'model_desc.cloud-gpt-5.6-luna':
    'GPT-5.6 Luna by [OpenAI](https://openai.com). Fast and economical, for many quick tasks. 1M context.',
  'model_desc.cloud-gemini-3.1-pro':
    'Gemini 3.1 Pro by [Google DeepMind](https://deepmind.google). Reasons first, for multi-step work. 1M context.',
  'model_desc.cloud-gemini-3.7-flash':
    'Gemini 3.7 Flash by [Google DeepMind](https://deepmind.google). Fast, with reasoning and image input. 1M context.',
  'model_desc.cloud-gemini-3.5-flash-lite':
    'Gemini 3.5 Flash-Lite by [Google DeepMind](https://deepmind.google). The most economical Gemini, for many quick tasks. 1M context.',
  'model_desc.cloud-grok-4.6':
    'Grok 4.6 by [xAI](https://x.ai). Adjustable reasoning effort, image input and live search. 500K context.',
  'model_desc.cloud-grok-4.5':
    'Grok 4.5 by [xAI](https://x.ai). Fast reasoning with image input and live search. 500K context.',
  'model_desc.cloud-deepseek-v4-flash':
    'DeepSeek V4 Flash by [DeepSeek](https://www.deepseek.com). Fast, with adjustable reasoning effort. 1M context.',
  'model_desc.cloud-deepseek-v4-pro':
    'DeepSeek V4 Pro by [DeepSeek](https://www.deepseek.com). The DeepSeek flagship, with adjustable reasoning effort. 1M context.',
  'model_desc.cloud-grok-imagine-image': 'Grok Imagine by [xAI](https://x.ai). Creates and edits images from a prompt.',
  'model_desc.cloud-gpt-image-2':
    'GPT Image 2 by [OpenAI](https://openai.com). Creates and edits images from a prompt.',
  'model_desc.cloud-gemini-3.1-flash-image':
    'Nano Banana 2 by [Google DeepMind](https://deepmind.google). Creates and edits images up to 4K.',
  'model_desc.cloud-gemini-3-pro-image':
    'Nano Banana Pro by [Google DeepMind](https://deepmind.google). Creates and edits detailed images up to 4K.',
  'model_desc.claude-fable-5':
    'Claude Fable 5 by [Anthropic](https://www.anthropic.com). Decides for itself how deeply to think, for the hardest problems. 1M context.',
  'model_desc.claude-opus-4-8':
    'Claude Opus 4.8 by [Anthropic](https://www.anthropic.com). For complex analysis and coding. 1M context.',
  'model_desc.claude-sonnet-4-6':
    'Claude Sonnet 4.6 by [Anthropic](https://www.anthropic.com). Balances intelligence and speed for everyday work. 1M context.',
  'model_desc.claude-haiku-4-5':
    'Claude Haiku 4.5 by [Anthropic](https://www.anthropic.com). Very fast, best for simple tasks. 200K context.',
  'model_desc.gpt-6-astra':
    'GPT-6 Astra by [OpenAI](https://openai.com). For demanding reasoning and long, multi-step work. 1.05M context, 128K output.',
  'model_desc.gpt-5.6-sol':
    'GPT-5.6 Sol by [OpenAI](https://openai.com). For the hardest reasoning, coding and multi-step work. 1M context.',
  'model_desc.gpt-5.6-terra':
    'GPT-5.6 Terra by [OpenAI](https://openai.com). Balanced quality for everyday work. 1M context.',
  'model_desc.gpt-5.6-luna':
    'GPT-5.6 Luna by [OpenAI](https://openai.com). Fast and economical, for many quick tasks. 1M context.',
  'model_desc.gemini-3.1-pro-preview':
    'Gemini 3.1 Pro by [Google DeepMind](https://deepmind.google). Reasons first, for multi-step work. 1M context.',
  'model_desc.gemini-3.7-flash':
    'Gemini 3.7 Flash by [Google DeepMind](https://deepmind.google). Fast, with reasoning and image input. 1M context.',
  'model_desc.gemini-3.5-flash-lite':
    'Gemini 3.5 Flash-Lite by [Google DeepMind](https://deepmind.google). The most economical Gemini, for many quick tasks. 1M context.',
  'model_desc.deepseek-v4-flash':
    'DeepSeek V4 Flash by [DeepSeek](https://www.deepseek.com). Fast, with adjustable reasoning effort. 1M context.',
  'model_desc.deepseek-v4-pro':
    'DeepSeek V4 Pro by [DeepSeek](https://www.deepseek.com). The DeepSeek flagship, with adjustable reasoning effort. 1M context.',
  'model_desc.grok-4.6':
    'Grok 4.6 by [xAI](https://x.ai). Adjustable reasoning effort, image input and live search. 500K context.',
  'model_desc.grok-4.5':
    'Grok 4.5 by [xAI](https://x.ai). Fast reasoning with image input and live search. 500K context.',
  'model_desc.grok-build-0.1': 'Grok Build 0.1 by [xAI](https://x.ai). Made for coding, always reasons. 256K context.',
  'model_desc.grok-imagine-image': 'Grok Imagine by [xAI](https://x.ai). Creates and edits images from a prompt.',
  'model_desc.gemini-3.1-flash-image':
    'Nano Banana 2 by [Google DeepMind](https://deepmind.google). Creates and edits images up to 4K.',
  'model_desc.llama-4-maverick':
    "Meta's open-weight model for text and images, with 17B active parameters. 128K context.",
  'model_desc.llama-4-scout': "Meta's open-weight model for very long documents. 10M context.",
  'model_desc.mistral-medium-3-5':
    'Mistral Medium 3.5 by [Mistral AI](https://mistral.ai). Text and images in many languages. 256K context.',
  'model_desc.kimi-k3':
    'Kimi K3 by [Moonshot AI](https://www.moonshot.ai). Text and images, always reasons. 1M context.',
  'model_desc.qwen3.8-max':
    'Qwen 3.8 Max by [Alibaba Cloud](https://www.alibabacloud.com). The Qwen flagship for text and images. 1M context.',
  'model_desc.qwen3.7-plus':
    'Qwen 3.7 Plus by [Alibaba Cloud](https://www.alibabacloud.com). Understands images and app screens. 1M context.',
  'model_desc.qwen3.7-flash':
    'Qwen 3.7 Flash by [Alibaba Cloud](https://www.alibabacloud.com). Fast and economical, for text and images. 1M context.',
  'model_desc.MiniMax-M3':
    'MiniMax M3 by [MiniMax](https://www.minimax.io). Text and images, always reasons. 1M context.',
  'model_desc.glm-5.3':
    'GLM-5.3 by [Zhipu AI](https://www.zhipuai.cn). The GLM flagship for text, always reasons. 1M context.',
  'model_desc.glm-5v-turbo':
    'GLM-5V Turbo by [Zhipu AI](https://www.zhipuai.cn). Made to understand images. 200K context.',
} as const;
