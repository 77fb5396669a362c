/**
 * Simplified Chinese descriptions of models, keyed by `model_desc.` and the model id. An id must
 * match exactly, capitals included; the dots in it are just characters of a flat key, and
 * `translate` returns the bare key for an id without a text. Many models occur twice, with and
 * without `cloud-`, and the rest of the id can differ as well, so a change of facts usually
 * belongs in both entries. Most makers' names are Markdown links, so the brackets must survive
 * editing. Sizes mostly count in 万, ten thousand: 100 万 is 1,000,000 and 12.8 万 is 128,000.
 */
export const modelDesc = {
  'model_desc.cloud-doubao-seed-2.1-pro': '字节跳动的旗舰模型，擅长推理、编程、工具调用和视觉理解。256K 上下文。',
  'model_desc.cloud-doubao-seed-2.1-turbo': '字节跳动的高性价比快速模型，适合日常任务。128K 上下文。',
  'model_desc.cloud-claude-opus-4-8':
    '[Anthropic](https://www.anthropic.com) 的 Claude Opus 4.8。适合复杂分析和编程。100 万上下文。',
  'model_desc.cloud-claude-sonnet-4-6':
    '[Anthropic](https://www.anthropic.com) 的 Claude Sonnet 4.6。兼顾智能与速度，适合日常工作。100 万上下文。',
  'model_desc.cloud-claude-haiku-4-5':
    '[Anthropic](https://www.anthropic.com) 的 Claude Haiku 4.5。速度极快，最适合简单任务。20 万上下文。',
  'model_desc.cloud-gpt-6-astra':
    '[OpenAI](https://openai.com) 的 GPT-6 Astra。适合高难度推理和耗时的多步骤任务。105 万上下文，12.8 万输出。',
  'model_desc.cloud-gpt-5.6-sol':
    '[OpenAI](https://openai.com) 的 GPT-5.6 Sol。适合最难的推理、编程和多步骤任务。100 万上下文。',
  'model_desc.cloud-gpt-5.6-terra':
    '[OpenAI](https://openai.com) 的 GPT-5.6 Terra。性能均衡，适合日常工作。100 万上下文。',
  'model_desc.cloud-gpt-5.6-luna':
    '[OpenAI](https://openai.com) 的 GPT-5.6 Luna。速度快、成本低，适合大量简短任务。100 万上下文。',
  'model_desc.cloud-gemini-3.1-pro':
    '[Google DeepMind](https://deepmind.google) 的 Gemini 3.1 Pro。先推理后作答，适合多步骤任务。100 万上下文。',
  'model_desc.cloud-gemini-3.7-flash':
    '[Google DeepMind](https://deepmind.google) 的 Gemini 3.7 Flash。速度快，支持推理和图片输入。100 万上下文。',
  'model_desc.cloud-gemini-3.5-flash-lite':
    '[Google DeepMind](https://deepmind.google) 的 Gemini 3.5 Flash-Lite。成本最低的 Gemini，适合大量简短任务。100 万上下文。',
  'model_desc.cloud-grok-4.6': '[xAI](https://x.ai) 的 Grok 4.6。可调节推理强度，支持图片输入和实时搜索。50 万上下文。',
  'model_desc.cloud-grok-4.5': '[xAI](https://x.ai) 的 Grok 4.5。快速推理，支持图片输入和实时搜索。50 万上下文。',
  'model_desc.cloud-deepseek-v4-flash':
    '[DeepSeek](https://www.deepseek.com) 的 DeepSeek V4 Flash。速度快，可调节推理强度。100 万上下文。',
  'model_desc.cloud-deepseek-v4-pro':
    '[DeepSeek](https://www.deepseek.com) 的 DeepSeek V4 Pro。DeepSeek 旗舰模型，可调节推理强度。100 万上下文。',
  'model_desc.cloud-grok-imagine-image': '[xAI](https://x.ai) 的 Grok Imagine。根据提示词生成和编辑图片。',
  'model_desc.cloud-gpt-image-2': '[OpenAI](https://openai.com) 的 GPT Image 2。根据提示词生成和编辑图片。',
  'model_desc.cloud-gemini-3.1-flash-image':
    '[Google DeepMind](https://deepmind.google) 的 Nano Banana 2。生成和编辑图片，最高支持 4K。',
  'model_desc.cloud-gemini-3-pro-image':
    '[Google DeepMind](https://deepmind.google) 的 Nano Banana Pro。生成和编辑细节丰富的图片，最高支持 4K。',
  'model_desc.claude-fable-5':
    '[Anthropic](https://www.anthropic.com) 的 Claude Fable 5。自行决定思考深度，应对最难的问题。100 万上下文。',
  'model_desc.claude-opus-4-8':
    '[Anthropic](https://www.anthropic.com) 的 Claude Opus 4.8。适合复杂分析和编程。100 万上下文。',
  'model_desc.claude-sonnet-4-6':
    '[Anthropic](https://www.anthropic.com) 的 Claude Sonnet 4.6。兼顾智能与速度，适合日常工作。100 万上下文。',
  'model_desc.claude-haiku-4-5':
    '[Anthropic](https://www.anthropic.com) 的 Claude Haiku 4.5。速度极快，最适合简单任务。20 万上下文。',
  'model_desc.gpt-6-astra':
    '[OpenAI](https://openai.com) 的 GPT-6 Astra。适合高难度推理和耗时的多步骤任务。105 万上下文，12.8 万输出。',
  'model_desc.gpt-5.6-sol':
    '[OpenAI](https://openai.com) 的 GPT-5.6 Sol。适合最难的推理、编程和多步骤任务。100 万上下文。',
  'model_desc.gpt-5.6-terra': '[OpenAI](https://openai.com) 的 GPT-5.6 Terra。性能均衡，适合日常工作。100 万上下文。',
  'model_desc.gpt-5.6-luna':
    '[OpenAI](https://openai.com) 的 GPT-5.6 Luna。速度快、成本低，适合大量简短任务。100 万上下文。',
  'model_desc.gemini-3.1-pro-preview':
    '[Google DeepMind](https://deepmind.google) 的 Gemini 3.1 Pro。先推理后作答，适合多步骤任务。100 万上下文。',
  'model_desc.gemini-3.7-flash':
    '[Google DeepMind](https://deepmind.google) 的 Gemini 3.7 Flash。速度快，支持推理和图片输入。100 万上下文。',
  'model_desc.gemini-3.5-flash-lite':
    '[Google DeepMind](https://deepmind.google) 的 Gemini 3.5 Flash-Lite。成本最低的 Gemini，适合大量简短任务。100 万上下文。',
  'model_desc.deepseek-v4-flash':
    '[DeepSeek](https://www.deepseek.com) 的 DeepSeek V4 Flash。速度快，可调节推理强度。100 万上下文。',
  'model_desc.deepseek-v4-pro':
    '[DeepSeek](https://www.deepseek.com) 的 DeepSeek V4 Pro。DeepSeek 旗舰模型，可调节推理强度。100 万上下文。',
  'model_desc.grok-4.6': '[xAI](https://x.ai) 的 Grok 4.6。可调节推理强度，支持图片输入和实时搜索。50 万上下文。',
  'model_desc.grok-4.5': '[xAI](https://x.ai) 的 Grok 4.5。快速推理，支持图片输入和实时搜索。50 万上下文。',
  'model_desc.grok-build-0.1': '[xAI](https://x.ai) 的 Grok Build 0.1。专为编程打造，始终启用推理。25.6 万上下文。',
  'model_desc.grok-imagine-image': '[xAI](https://x.ai) 的 Grok Imagine。根据提示词生成和编辑图片。',
  'model_desc.gemini-3.1-flash-image':
    '[Google DeepMind](https://deepmind.google) 的 Nano Banana 2。生成和编辑图片，最高支持 4K。',
  'model_desc.llama-4-maverick': 'Meta 的开放权重模型，支持文字和图片，激活参数 170 亿。12.8 万上下文。',
  'model_desc.llama-4-scout': 'Meta 的开放权重模型，适合超长文档。1000 万上下文。',
  'model_desc.mistral-medium-3-5':
    '[Mistral AI](https://mistral.ai) 的 Mistral Medium 3.5。支持多种语言的文字和图片。25.6 万上下文。',
  'model_desc.kimi-k3':
    '[Moonshot AI](https://www.moonshot.ai) 的 Kimi K3。支持文字和图片，始终启用推理。100 万上下文。',
  'model_desc.qwen3.8-max':
    '[Alibaba Cloud](https://www.alibabacloud.com) 的 Qwen 3.8 Max。支持文字和图片的 Qwen 旗舰模型。100 万上下文。',
  'model_desc.qwen3.7-plus':
    '[Alibaba Cloud](https://www.alibabacloud.com) 的 Qwen 3.7 Plus。能理解图片和应用界面。100 万上下文。',
  'model_desc.qwen3.7-flash':
    '[Alibaba Cloud](https://www.alibabacloud.com) 的 Qwen 3.7 Flash。速度快、成本低，支持文字和图片。100 万上下文。',
  'model_desc.MiniMax-M3':
    '[MiniMax](https://www.minimax.io) 的 MiniMax M3。支持文字和图片，始终启用推理。100 万上下文。',
  'model_desc.glm-5.3': '[Zhipu AI](https://www.zhipuai.cn) 的 GLM-5.3。GLM 旗舰文本模型，始终启用推理。100 万上下文。',
  'model_desc.glm-5v-turbo': '[Zhipu AI](https://www.zhipuai.cn) 的 GLM-5V Turbo。专为理解图片打造。20 万上下文。',
};
