/**
 * Maps model ids to one-paragraph descriptions in Traditional Chinese. A key is `model_desc.` plus
 * the id, and the id can itself contain dots, as in a version 5.6, so a key can't be split at
 * every dot. Many models are listed twice, with and without `cloud-` before the id; the two texts
 * are the same, so change both together. Ids must match exactly, including capitals and endings
 * such as `-preview`. Links are written in Markdown, so the text has to be rendered as such. Sizes
 * count in 萬, ten thousands: 100 萬 is 1,000,000 and 12.8 萬 is 128,000.
 */
export const modelDesc = {
  'model_desc.cloud-doubao-seed-2.1-pro': '字節跳動的旗艦模型，擅長推理、程式設計、工具呼叫和視覺理解。256K 上下文。',
  'model_desc.cloud-doubao-seed-2.1-turbo': '字節跳動的快速平價模型，適合日常任務。128K 上下文。',
  'model_desc.cloud-claude-opus-4-8':
    '[Anthropic](https://www.anthropic.com) 的 Claude Opus 4.8。適合複雜分析和程式設計。100 萬上下文。',
  'model_desc.cloud-claude-sonnet-4-6':
    '[Anthropic](https://www.anthropic.com) 的 Claude Sonnet 4.6。兼顧智慧與速度，適合日常工作。100 萬上下文。',
  'model_desc.cloud-claude-haiku-4-5':
    '[Anthropic](https://www.anthropic.com) 的 Claude Haiku 4.5。速度極快，最適合簡單任務。20 萬上下文。',
  'model_desc.cloud-gpt-6-astra':
    '[OpenAI](https://openai.com) 的 GPT-6 Astra。適合高難度推理和耗時的多步驟任務。105 萬上下文，12.8 萬最大輸出。',
  'model_desc.cloud-gpt-5.6-sol':
    '[OpenAI](https://openai.com) 的 GPT-5.6 Sol。適合最困難的推理、程式設計和多步驟任務。100 萬上下文。',
  'model_desc.cloud-gpt-5.6-terra':
    '[OpenAI](https://openai.com) 的 GPT-5.6 Terra。效能均衡，適合日常工作。100 萬上下文。',
  'model_desc.cloud-gpt-5.6-luna':
    '[OpenAI](https://openai.com) 的 GPT-5.6 Luna。速度快、成本低，適合大量簡短任務。100 萬上下文。',
  'model_desc.cloud-gemini-3.1-pro':
    '[Google DeepMind](https://deepmind.google) 的 Gemini 3.1 Pro。先推理再作答，適合多步驟任務。100 萬上下文。',
  'model_desc.cloud-gemini-3.7-flash':
    '[Google DeepMind](https://deepmind.google) 的 Gemini 3.7 Flash。速度快，支援推理和圖片輸入。100 萬上下文。',
  'model_desc.cloud-gemini-3.5-flash-lite':
    '[Google DeepMind](https://deepmind.google) 的 Gemini 3.5 Flash-Lite。成本最低的 Gemini，適合大量簡短任務。100 萬上下文。',
  'model_desc.cloud-grok-4.6': '[xAI](https://x.ai) 的 Grok 4.6。可調整推理強度，支援圖片輸入和即時搜尋。50 萬上下文。',
  'model_desc.cloud-grok-4.5': '[xAI](https://x.ai) 的 Grok 4.5。快速推理，支援圖片輸入和即時搜尋。50 萬上下文。',
  'model_desc.cloud-deepseek-v4-flash':
    '[DeepSeek](https://www.deepseek.com) 的 DeepSeek V4 Flash。速度快，可調整推理強度。100 萬上下文。',
  'model_desc.cloud-deepseek-v4-pro':
    '[DeepSeek](https://www.deepseek.com) 的 DeepSeek V4 Pro。DeepSeek 旗艦模型，可調整推理強度。100 萬上下文。',
  'model_desc.cloud-grok-imagine-image': '[xAI](https://x.ai) 的 Grok Imagine。依照提示詞生成和編輯圖片。',
  'model_desc.cloud-gpt-image-2': '[OpenAI](https://openai.com) 的 GPT Image 2。依照提示詞生成和編輯圖片。',
  'model_desc.cloud-gemini-3.1-flash-image':
    '[Google DeepMind](https://deepmind.google) 的 Nano Banana 2。生成和編輯圖片，最高支援 4K。',
  'model_desc.cloud-gemini-3-pro-image':
    '[Google DeepMind](https://deepmind.google) 的 Nano Banana Pro。生成和編輯細節豐富的圖片，最高支援 4K。',
  'model_desc.claude-fable-5':
    '[Anthropic](https://www.anthropic.com) 的 Claude Fable 5。自行決定思考深度，應對最困難的問題。100 萬上下文。',
  'model_desc.claude-opus-4-8':
    '[Anthropic](https://www.anthropic.com) 的 Claude Opus 4.8。適合複雜分析和程式設計。100 萬上下文。',
  'model_desc.claude-sonnet-4-6':
    '[Anthropic](https://www.anthropic.com) 的 Claude Sonnet 4.6。兼顧智慧與速度，適合日常工作。100 萬上下文。',
  'model_desc.claude-haiku-4-5':
    '[Anthropic](https://www.anthropic.com) 的 Claude Haiku 4.5。速度極快，最適合簡單任務。20 萬上下文。',
  'model_desc.gpt-6-astra':
    '[OpenAI](https://openai.com) 的 GPT-6 Astra。適合高難度推理和耗時的多步驟任務。105 萬上下文，12.8 萬最大輸出。',
  'model_desc.gpt-5.6-sol':
    '[OpenAI](https://openai.com) 的 GPT-5.6 Sol。適合最困難的推理、程式設計和多步驟任務。100 萬上下文。',
  'model_desc.gpt-5.6-terra': '[OpenAI](https://openai.com) 的 GPT-5.6 Terra。效能均衡，適合日常工作。100 萬上下文。',
  'model_desc.gpt-5.6-luna':
    '[OpenAI](https://openai.com) 的 GPT-5.6 Luna。速度快、成本低，適合大量簡短任務。100 萬上下文。',
  'model_desc.gemini-3.1-pro-preview':
    '[Google DeepMind](https://deepmind.google) 的 Gemini 3.1 Pro。先推理再作答，適合多步驟任務。100 萬上下文。',
  'model_desc.gemini-3.7-flash':
    '[Google DeepMind](https://deepmind.google) 的 Gemini 3.7 Flash。速度快，支援推理和圖片輸入。100 萬上下文。',
  'model_desc.gemini-3.5-flash-lite':
    '[Google DeepMind](https://deepmind.google) 的 Gemini 3.5 Flash-Lite。成本最低的 Gemini，適合大量簡短任務。100 萬上下文。',
  'model_desc.deepseek-v4-flash':
    '[DeepSeek](https://www.deepseek.com) 的 DeepSeek V4 Flash。速度快，可調整推理強度。100 萬上下文。',
  'model_desc.deepseek-v4-pro':
    '[DeepSeek](https://www.deepseek.com) 的 DeepSeek V4 Pro。DeepSeek 旗艦模型，可調整推理強度。100 萬上下文。',
  'model_desc.grok-4.6': '[xAI](https://x.ai) 的 Grok 4.6。可調整推理強度，支援圖片輸入和即時搜尋。50 萬上下文。',
  'model_desc.grok-4.5': '[xAI](https://x.ai) 的 Grok 4.5。快速推理，支援圖片輸入和即時搜尋。50 萬上下文。',
  'model_desc.grok-build-0.1': '[xAI](https://x.ai) 的 Grok Build 0.1。專為程式設計打造，始終啟用推理。25.6 萬上下文。',
  'model_desc.grok-imagine-image': '[xAI](https://x.ai) 的 Grok Imagine。依照提示詞生成和編輯圖片。',
  'model_desc.gemini-3.1-flash-image':
    '[Google DeepMind](https://deepmind.google) 的 Nano Banana 2。生成和編輯圖片，最高支援 4K。',
  'model_desc.llama-4-maverick': 'Meta 的開放權重模型，支援文字和圖片，170 億激活參數。12.8 萬上下文。',
  'model_desc.llama-4-scout': 'Meta 的開放權重模型，適合超長文件。1000 萬 token 上下文。',
  'model_desc.mistral-medium-3-5':
    '[Mistral AI](https://mistral.ai) 的 Mistral Medium 3.5。支援多種語言的文字和圖片。25.6 萬上下文。',
  'model_desc.kimi-k3':
    '[Moonshot AI](https://www.moonshot.ai) 的 Kimi K3。支援文字和圖片，始終啟用推理。100 萬上下文。',
  'model_desc.qwen3.8-max':
    '[Alibaba Cloud](https://www.alibabacloud.com) 的 Qwen 3.8 Max。支援文字和圖片的 Qwen 旗艦模型。100 萬上下文。',
  'model_desc.qwen3.7-plus':
    '[Alibaba Cloud](https://www.alibabacloud.com) 的 Qwen 3.7 Plus。能理解圖片和應用程式畫面。100 萬上下文。',
  'model_desc.qwen3.7-flash':
    '[Alibaba Cloud](https://www.alibabacloud.com) 的 Qwen 3.7 Flash。速度快、成本低，支援文字和圖片。100 萬上下文。',
  'model_desc.MiniMax-M3':
    '[MiniMax](https://www.minimax.io) 的 MiniMax M3。支援文字和圖片，始終啟用推理。100 萬上下文。',
  'model_desc.glm-5.3': '[Zhipu AI](https://www.zhipuai.cn) 的 GLM-5.3。GLM 旗艦文字模型，始終啟用推理。100 萬上下文。',
  'model_desc.glm-5v-turbo': '[Zhipu AI](https://www.zhipuai.cn) 的 GLM-5V Turbo。專為理解圖片打造。20 萬上下文。',
};
