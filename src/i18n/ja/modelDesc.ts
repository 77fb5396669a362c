/**
 * Gives each model identifier a Japanese description, mostly with the maker as a Markdown link,
 * the strengths and the context size. Most sizes are converted to units of 万 (ten thousand): 1M
 * becomes 100万, 200K becomes 20万 and 1.05M becomes 105万. Copying a figure over from a text that
 * counts in K or M without converting it would misstate the limit; 17B parameters likewise become
 * 170億, as 億 is a hundred million. Two entries keep the K form, 256K and 128K. Models listed both
 * with and without the "cloud-" prefix carry the same text, so both need the same edit.
 */
export const modelDesc = {
  'model_desc.cloud-doubao-seed-2.1-pro':
    'ByteDance の主力モデル。推論、コーディング、ツール、画像認識に対応。256Kコンテキスト。',
  'model_desc.cloud-doubao-seed-2.1-turbo': '日常のタスク向けの高速で経済的な ByteDance のモデル。128Kコンテキスト。',
  'model_desc.cloud-claude-opus-4-8':
    '[Anthropic](https://www.anthropic.com) の Claude Opus 4.8。複雑な分析とコーディング向け。100万コンテキスト。',
  'model_desc.cloud-claude-sonnet-4-6':
    '[Anthropic](https://www.anthropic.com) の Claude Sonnet 4.6。日常の作業に向けた知性と速度のバランス。100万コンテキスト。',
  'model_desc.cloud-claude-haiku-4-5':
    '[Anthropic](https://www.anthropic.com) の Claude Haiku 4.5。非常に高速で、簡単なタスクに最適。20万コンテキスト。',
  'model_desc.cloud-gpt-6-astra':
    '[OpenAI](https://openai.com) の GPT-6 Astra。高度な推論と長い多段階の作業向け。105万コンテキスト、12.8万出力。',
  'model_desc.cloud-gpt-5.6-sol':
    '[OpenAI](https://openai.com) の GPT-5.6 Sol。最も難しい推論、コーディング、多段階の作業向け。100万コンテキスト。',
  'model_desc.cloud-gpt-5.6-terra':
    '[OpenAI](https://openai.com) の GPT-5.6 Terra。日常の作業に向けたバランスの良い品質。100万コンテキスト。',
  'model_desc.cloud-gpt-5.6-luna':
    '[OpenAI](https://openai.com) の GPT-5.6 Luna。高速で経済的、短いタスクを数多くこなす用途向け。100万コンテキスト。',
  'model_desc.cloud-gemini-3.1-pro':
    '[Google DeepMind](https://deepmind.google) の Gemini 3.1 Pro。まず推論し、多段階の作業をこなすモデル。100万コンテキスト。',
  'model_desc.cloud-gemini-3.7-flash':
    '[Google DeepMind](https://deepmind.google) の Gemini 3.7 Flash。高速で、推論と画像入力に対応。100万コンテキスト。',
  'model_desc.cloud-gemini-3.5-flash-lite':
    '[Google DeepMind](https://deepmind.google) の Gemini 3.5 Flash-Lite。最も経済的な Gemini、短いタスクを数多くこなす用途向け。100万コンテキスト。',
  'model_desc.cloud-grok-4.6':
    '[xAI](https://x.ai) の Grok 4.6。推論の強度を調整可能、画像入力とリアルタイム検索に対応。50万コンテキスト。',
  'model_desc.cloud-grok-4.5':
    '[xAI](https://x.ai) の Grok 4.5。高速な推論、画像入力とリアルタイム検索に対応。50万コンテキスト。',
  'model_desc.cloud-deepseek-v4-flash':
    '[DeepSeek](https://www.deepseek.com) の DeepSeek V4 Flash。高速で、推論の強度を調整可能。100万コンテキスト。',
  'model_desc.cloud-deepseek-v4-pro':
    '[DeepSeek](https://www.deepseek.com) の DeepSeek V4 Pro。DeepSeek の主力モデル、推論の強度を調整可能。100万コンテキスト。',
  'model_desc.cloud-grok-imagine-image': '[xAI](https://x.ai) の Grok Imagine。プロンプトから画像を作成・編集。',
  'model_desc.cloud-gpt-image-2': '[OpenAI](https://openai.com) の GPT Image 2。プロンプトから画像を作成・編集。',
  'model_desc.cloud-gemini-3.1-flash-image':
    '[Google DeepMind](https://deepmind.google) の Nano Banana 2。最大 4K の画像を作成・編集。',
  'model_desc.cloud-gemini-3-pro-image':
    '[Google DeepMind](https://deepmind.google) の Nano Banana Pro。最大 4K の精細な画像を作成・編集。',
  'model_desc.claude-fable-5':
    '[Anthropic](https://www.anthropic.com) の Claude Fable 5。思考の深さを自ら判断し、最も難しい問題に対応。100万コンテキスト。',
  'model_desc.claude-opus-4-8':
    '[Anthropic](https://www.anthropic.com) の Claude Opus 4.8。複雑な分析とコーディング向け。100万コンテキスト。',
  'model_desc.claude-sonnet-4-6':
    '[Anthropic](https://www.anthropic.com) の Claude Sonnet 4.6。日常の作業に向けた知性と速度のバランス。100万コンテキスト。',
  'model_desc.claude-haiku-4-5':
    '[Anthropic](https://www.anthropic.com) の Claude Haiku 4.5。非常に高速で、簡単なタスクに最適。20万コンテキスト。',
  'model_desc.gpt-6-astra':
    '[OpenAI](https://openai.com) の GPT-6 Astra。高度な推論と長い多段階の作業向け。105万コンテキスト、12.8万出力。',
  'model_desc.gpt-5.6-sol':
    '[OpenAI](https://openai.com) の GPT-5.6 Sol。最も難しい推論、コーディング、多段階の作業向け。100万コンテキスト。',
  'model_desc.gpt-5.6-terra':
    '[OpenAI](https://openai.com) の GPT-5.6 Terra。日常の作業に向けたバランスの良い品質。100万コンテキスト。',
  'model_desc.gpt-5.6-luna':
    '[OpenAI](https://openai.com) の GPT-5.6 Luna。高速で経済的、短いタスクを数多くこなす用途向け。100万コンテキスト。',
  'model_desc.gemini-3.1-pro-preview':
    '[Google DeepMind](https://deepmind.google) の Gemini 3.1 Pro。まず推論し、多段階の作業をこなすモデル。100万コンテキスト。',
  'model_desc.gemini-3.7-flash':
    '[Google DeepMind](https://deepmind.google) の Gemini 3.7 Flash。高速で、推論と画像入力に対応。100万コンテキスト。',
  'model_desc.gemini-3.5-flash-lite':
    '[Google DeepMind](https://deepmind.google) の Gemini 3.5 Flash-Lite。最も経済的な Gemini、短いタスクを数多くこなす用途向け。100万コンテキスト。',
  'model_desc.deepseek-v4-flash':
    '[DeepSeek](https://www.deepseek.com) の DeepSeek V4 Flash。高速で、推論の強度を調整可能。100万コンテキスト。',
  'model_desc.deepseek-v4-pro':
    '[DeepSeek](https://www.deepseek.com) の DeepSeek V4 Pro。DeepSeek の主力モデル、推論の強度を調整可能。100万コンテキスト。',
  'model_desc.grok-4.6':
    '[xAI](https://x.ai) の Grok 4.6。推論の強度を調整可能、画像入力とリアルタイム検索に対応。50万コンテキスト。',
  'model_desc.grok-4.5':
    '[xAI](https://x.ai) の Grok 4.5。高速な推論、画像入力とリアルタイム検索に対応。50万コンテキスト。',
  'model_desc.grok-build-0.1':
    '[xAI](https://x.ai) の Grok Build 0.1。コーディング専用、常に推論。25.6万コンテキスト。',
  'model_desc.grok-imagine-image': '[xAI](https://x.ai) の Grok Imagine。プロンプトから画像を作成・編集。',
  'model_desc.gemini-3.1-flash-image':
    '[Google DeepMind](https://deepmind.google) の Nano Banana 2。最大 4K の画像を作成・編集。',
  'model_desc.llama-4-maverick':
    'テキストと画像に対応した Meta のオープンウェイトモデル、アクティブパラメータ170億。12.8万コンテキスト。',
  'model_desc.llama-4-scout': '非常に長いドキュメント向けの Meta のオープンウェイトモデル。1000万コンテキスト。',
  'model_desc.mistral-medium-3-5':
    '[Mistral AI](https://mistral.ai) の Mistral Medium 3.5。多言語のテキストと画像に対応。25.6万コンテキスト。',
  'model_desc.kimi-k3':
    '[Moonshot AI](https://www.moonshot.ai) の Kimi K3。テキストと画像に対応、常に推論。100万コンテキスト。',
  'model_desc.qwen3.8-max':
    '[Alibaba Cloud](https://www.alibabacloud.com) の Qwen 3.8 Max。テキストと画像に対応した Qwen の主力モデル。100万コンテキスト。',
  'model_desc.qwen3.7-plus':
    '[Alibaba Cloud](https://www.alibabacloud.com) の Qwen 3.7 Plus。画像とアプリの画面を理解。100万コンテキスト。',
  'model_desc.qwen3.7-flash':
    '[Alibaba Cloud](https://www.alibabacloud.com) の Qwen 3.7 Flash。高速で経済的、テキストと画像に対応。100万コンテキスト。',
  'model_desc.MiniMax-M3':
    '[MiniMax](https://www.minimax.io) の MiniMax M3。テキストと画像に対応、常に推論。100万コンテキスト。',
  'model_desc.glm-5.3':
    '[Zhipu AI](https://www.zhipuai.cn) の GLM-5.3。テキスト向けの GLM の主力モデル、常に推論。100万コンテキスト。',
  'model_desc.glm-5v-turbo': '[Zhipu AI](https://www.zhipuai.cn) の GLM-5V Turbo。画像の理解に特化。20万コンテキスト。',
};
