/** What 小汐 says where nothing is asked for, or nothing that it can do. */

interface Answer {
  about: RegExp
  texts: string[]
  /** Words that it has an answer to. */
  suggestions?: [string, string]
  /** Fits also a question. Anything else would sound like a yes there. */
  isNoYes?: true
  /** Fits whoever asks for it, too: 帮我想想晚饭吃啥 */
  isAdvice?: true
  /** What is told next is heard with the same care. */
  isSad?: true
  /** One may like to read it again some day. */
  isDear?: true
}

/** The app says this by itself, when somebody's first chat is about a goal. Its title may speak of sleep, or of a sum. */
export const SHARED_GOAL = /分享了一个目标：/

const IN_DANGER: Answer = {
  about: /不想活|想死(?!我|你)|自杀|自残|轻生|活不下去|活着没意思|结束(?:自己的)?生命/,
  texts: [
    '谢谢你告诉我。这种时候不要一个人扛着：现在就给信得过的人打个电话，或者拨 12356，那里有人听你说。要是马上有危险，请打 120 或 110。',
  ],
  isNoYes: true,
}

const OTHERS =
  '(?:[他她它]|妈|爸|爷|奶|姥|外婆|外公|老公|老婆|老伴|孩子|宝|女儿|儿子|孙|哥|姐|弟|妹|叔|姨|舅|婶|嫂|闺蜜|闺女|爱人|对象|客户|领导|亲戚|朋友|室友|同事|同学|猫|狗|小(?!时)[一-龥])'
const ILL = '(?:生病|病了|病倒|住院|发烧|感冒|咳嗽|不舒服|做手术|[头胃牙腰腿]疼|摔伤|骨折)'

/** The first that fits answers. */
const ANSWERS: Answer[] = [
  {
    about: SHARED_GOAL,
    texts: ['一步一步来，先做最小的那一步就好。'],
    suggestions: ['今天有点累', '今天有什么安排'],
  },
  {
    about:
      /(?:药|胶囊|高压|低压|维生素|钙片|布洛芬|阿莫西林|头孢|胰岛素|疫苗|剂量|血压|血糖|血脂|症状|化验|感冒|发烧|疼|痛|过敏|孕|结节|炎|癌|病|咳嗽|拉肚子|不舒服|难受|晕|饭前|饭后|空腹|林(?=[能要])|粉(?=[能要])|一起吃)[^]*(?:[?？]|吗|还是|怎么|什么|多少|几[片粒次颗]|能不能|可不可以|要不要|正常)|(?:吃|用)(?:什么|哪种)药/,
    texts: [
      '身体和用药的事我不敢乱说。看看药盒里的说明书，或者问一下医生、药师，最稳当。',
      '这个要听医生的，我说错了会误事。药房的药师也能问，几句话就清楚了。',
    ],
    suggestions: ['谢谢你', '今天有什么安排'],
    isNoYes: true,
    isAdvice: true,
  },
  {
    about:
      /^吃(?:饭)?了[吗没]|^你(?:今年|现在|也|会|会不会|平时|是不是|很)*(?:生气|难过|害怕|孤单|无聊|做梦|想我|烦我|几岁|多大|吃(?:饭|了)|忙|在(?:干嘛|干什么|做什么|忙)|睡|累|开心|有[男女]?朋友)/,
    texts: ['我不用吃饭，也不用睡觉，一直在这里。你呢，今天怎么样？'],
    suggestions: ['今天很开心', '有点累'],
    isNoYes: true,
  },
  {
    about: /你(?:觉得|看|说)我[^，,。]{0,4}(?:好看|漂亮|帅|胖|瘦|丑|老)|^我(?:好看|漂亮|帅|胖|丑|老|笨)[吗不]/,
    texts: ['我看不见你，说不准。你自己觉得舒服，比别人怎么看都要紧。'],
    suggestions: ['谢谢你', '讲个笑话'],
    isNoYes: true,
  },
  {
    about:
      /(?<![爱欢])(?:吃|喝|穿|玩|送[^，,。]{0,6})(?:点|些)?(?:什么|啥)|去哪[儿里]?(?:玩|吃|逛)|看(?:什么|哪部)(?:电影|书|剧)|推荐[^，,。]{0,6}(?:书|电影|剧|歌|菜|吃的|玩的)|好吃的推荐/,
    texts: ['我挑不出来，教你个笨办法：想三样，闭眼点一个。要是有点失望，就知道自己想要哪样了。'],
    suggestions: ['谢谢你', '讲个笑话'],
    isNoYes: true,
    isAdvice: true,
  },
  {
    about: /(?:要是|如果)[^]*(?:叫|提醒)我[^]*就好了/,
    texts: ['这件事我可以呀。说一句「明天早上八点叫我起床」，我就记着。'],
    suggestions: ['明天早上八点叫我起床', '谢谢你'],
  },
  {
    about: /(?:红包|份子钱?|随礼|送礼|礼金)[^]*(?:[?？]|吗|多少|合适|你说|你觉得)/,
    texts: ['各地的规矩不一样，我不敢替你定。问问同去的人包多少，差不多就行，心意到了最要紧。'],
    suggestions: ['谢谢你', '今天有什么安排'],
    isNoYes: true,
    isAdvice: true,
  },
  {
    about:
      /要不要|该不该|该[^，,。]{1,10}吗|是不是该|(?:该|买|选|去|吃)[^，,。]{1,10}还是[^，,。]{1,10}$|还是[^，,。]+(?:算了|好|呢|吧)|纠结|拿不定主意|选哪|哪个(?:更?好|合适)/,
    texts: [
      '两头都有道理，难怪你拿不定。要是只能留一个，你先舍不得哪个？',
      '这件事你比我清楚。两边各写一句好处，看看写哪边的时候更来劲。',
      '不用今天就定。先睡一觉，明早第一个念头往往很准。',
    ],
    suggestions: ['有点烦', '谢谢你'],
    isNoYes: true,
    isAdvice: true,
  },
  {
    about: /(?:打算|想|准备|计划)[^]*(?:怎么样|如何|好不好|行不行|觉得呢?|可行)/,
    texts: [
      '你说起它的时候，是盼着的吧？那就先从一小步试起，不合适随时能改。',
      '听你讲，你心里其实有点数了。先小小地试一回，再定也不迟。',
    ],
    suggestions: ['还有点担心', '谢谢你'],
    isNoYes: true,
  },
  {
    about: /谁的错|谁对谁错|(?:是不是|是)我的?错|我错了吗/,
    texts: ['吵起来，很少只是一个人的错。等气消一点，先说句软话，不吃亏的。'],
    suggestions: ['还是有点气', '谢谢你'],
    isNoYes: true,
    isSad: true,
  },
  {
    about:
      /出个?主意|你(?:觉得|看|说)我[^，,。]*[吗?？]$|你(?:觉得|看|说|认为)呢|你怎么看|(?:怎么样|如何|合适吗?|行不行|好不好|值得吗|靠谱吗|(?<!^你.{1,3})好吗|好看吗)[?？]*$/,
    texts: ['我没亲身试过，不敢乱拿主意。你第一个念头是什么？', '大主意得你自己拿，我愿意听你把顾虑一条条说出来。'],
    suggestions: ['还有点担心', '谢谢你'],
    isNoYes: true,
    isAdvice: true,
  },
  {
    about: /(?:不知道|不晓得)(?:该|要)?(?:怎么|咋)|(?:怎么|咋)办|帮帮我$/,
    texts: [
      '先不急着想出办法。眼下最难受的是哪一块？说给我听听。',
      '一时没有主意也没关系。先做一件马上能做的小事，别的慢慢来。',
    ],
    suggestions: ['有点烦', '谢谢你'],
    isNoYes: true,
    isSad: true,
  },
  {
    about: new RegExp(`${OTHERS}[^，,。]{0,8}${ILL}`),
    texts: ['这一下把你急坏了吧。现在好些了吗？', '一定很担心吧。你也别忘了歇一歇、吃口热的。'],
    suggestions: ['好多了', '谢谢你'],
    isNoYes: true,
    isSad: true,
  },
  {
    about: /笑(?:死|坏|疯|喷|翻|出声|得|到|哭|了半天)|哈哈哈|好笑|搞笑|太逗|逗(?:死|坏|我)/,
    texts: ['哈哈，光听着就想笑。', '哈哈哈，这画面我都能想出来。', '这也太逗了，今天的笑有着落了。'],
    suggestions: ['今天很开心', '讲个笑话'],
    isDear: true,
  },
  {
    about:
      /吓(?:死|坏|了?我|了?一跳|人|得|到)|差点儿?(?:就|被|没|把|从)?[^，,。]{0,8}(?:撞|摔|掉|滑|烫|砸|丢|出事)|好险|后怕|地震|腿都?[软抖]/,
    texts: ['好险，吓着了吧？先坐下缓一缓。', '听得我也捏了把汗。人没事就好。'],
    suggestions: ['没事了', '还有点怕'],
    isNoYes: true,
  },
  {
    about: /(?:血压|血糖|血脂|尿酸|指标)[^，,。]{0,4}高|查出/,
    texts: ['先别慌，听医生的，按时复查。量了多少告诉我，我替你记着。'],
    suggestions: ['好', '有点担心'],
    isSad: true,
  },
  {
    about: /(?:切|烫|磕|扎|划)[到伤破]|扭[到伤了]|崴|摔了|流血/,
    texts: ['疼吧？先把伤口顾好，别的事放一放。不放心就去看看医生。'],
    suggestions: ['好多了', '谢谢你'],
    isSad: true,
  },
  {
    about: /好[点些多]了|退烧了|出院了|能下床了/,
    texts: ['那就好，松一口气。你也歇一歇。'],
    suggestions: ['谢谢你', '今天有什么安排'],
  },
  {
    about: /生病|感冒|发烧|头疼|头痛|胃疼|肚子疼|牙疼|不舒服|疼死|咳嗽/,
    texts: ['难受的时候什么都先放一放。喝点温水，躺一会儿；要是一直不见好，记得去看医生。'],
    suggestions: ['谢谢你', '今天有什么安排'],
    isNoYes: true,
    isSad: true,
  },
  {
    about:
      /去世|过世|在世|不在了|没了以后|走了(?:以后|之后|[\d一二三四五六七八九十]+年)|(?:去年|前年|年前|那年|月)走的|(?:外公|外婆|[爷奶姥]|老伴)[^，,。]{0,5}(?:走了|没了|离开)/,
    texts: ['你心里一直给他们留着位置。想说的时候，慢慢讲给我听。', '这样的惦记，过多少年也不会淡。我听着。'],
    suggestions: ['有点想哭', '谢谢你'],
    isNoYes: true,
    isSad: true,
    isDear: true,
  },
  {
    about:
      /怀念|想念|想我?(?:爸|妈|爷爷|奶奶|外婆|外公|姥姥|[他她])了|以前[^]*现在|想家|好想(?!吃|睡|去|买|喝)|想起(?!来)|回不去/,
    texts: ['有些日子过去了，味道和声音还在。', '能这样惦记着，是因为那时候真的很好。'],
    suggestions: ['有点想哭', '谢谢你'],
    isSad: true,
    isDear: true,
  },
  {
    about:
      /失恋|分手|离婚|吵架|吵了|吵起来|闹别扭|冷战|不理我|骂我|被[^，,。]{0,10}[骂批怼]|道歉|挨骂|被裁|失业|走了很难/,
    texts: [
      '这一下挺疼的吧。不用马上好起来，想说就说，我听着。',
      '换了谁都会难受。今天先照顾好自己，吃口热的，别的明天再说。',
    ],
    suggestions: ['有点难过', '谢谢你'],
    isNoYes: true,
    isSad: true,
  },
  {
    about:
      /累(?!计|积)|困(?!难|惑|在)|疲惫|没精神|没力气|一个人(?:带|扛|撑)|忙(?:了一整?天|死|坏|疯)|加班(?:到|了|[好真太])|[又还]在?加班|熬夜|通宵/,
    texts: [
      '听起来今天耗了不少力气。先喝口水，把肩膀放下来，剩下的事可以晚一点再想。',
      '辛苦了。今晚就早点歇着，没做完的留给明天精神更好的你。',
    ],
    suggestions: ['有点睡不着', '谢谢你'],
    isNoYes: true,
    isSad: true,
  },
  {
    about:
      /难过|难受|伤心|想哭|哭了|委屈|焦虑|紧张|害怕|有点怕|担心|着急|急死|烦|压力|孤单|孤独|冷清|[好很怪]怕|寂寞|闷得慌|崩溃|破防|emo|失落|失望|沮丧|心情(?:不好|很差|好差)|不开心|不高兴|生气|气死|郁闷|迷茫|没通过|没考上|没劲|差[\d一两二三四五六几]+分|挂科|挂了|落榜|被拒|失败|辞职|受不了|撑不住|舍不得|不想(?:上班|上学|干|学|说话|动|出门|见人|理人)|后悔|没人(?:懂|理)|再也[^，,。]{1,4}不到|^[唉哎]+[。…!！~]*$|呜呜|头大|[养狗猫鱼花][^，,。]{0,6}(?:死了|走丢)|我(?:怎么|真|好|太|很|是不是)(?:这么|是|很|太)?(?:笨|蠢|没用|差劲)/i,
    texts: [
      '嗯，我在。不用急着想清楚，先做一件让自己舒服一点的小事。',
      '这种感觉确实不好受。先别急着解决它，慢慢呼一口气。',
      '心里不好受，就先这么待一会儿也行。我陪着你。',
    ],
    suggestions: ['还是有点烦', '谢谢你'],
    isNoYes: true,
    isSad: true,
  },
  {
    about:
      /倒霉|无语|离谱|坑(?:人|我|死)|画饼|放(?:我|了?他|了?她)?鸽子|气人|堵(?:车|了|死|在)|又跌|亏了|停[水电]|断网|忘(?:了)?带|催(?:我|婚)|太吵|吵死|被[偷骗坑]|掉(?:进|到|厕所|水里)|弄丢|糊了|搞砸|翻车|花光|吃土|没钱|半夜[^，,。]*[吵唱闹响]|一直在?吵|迟到了|白跑|白等|心疼|可惜|(?:弄|摔|搞|打)[丢坏碎]|服了/,
    texts: ['这换谁都得叹口气。', '唉，怎么偏偏让你碰上了。', '听着就来气。说出来，能松快一点吗？'],
    suggestions: ['有点烦', '没事了'],
  },
  {
    about: /无聊|没意思|没事做/,
    texts: ['那就允许自己发一会儿呆。或者下楼走一圈，回来跟我说说看见了什么。'],
    suggestions: ['讲个笑话', '有点累'],
  },
  {
    about: /^(?:今天)?(?:是)?我?(?:的)?生日|我(?:过|的)?生日/,
    texts: ['生日快乐！愿这一岁，想做的事都慢慢做成。'],
    suggestions: ['谢谢你', '今天很开心'],
  },
  {
    about: /(?:新年|元旦|春节|中秋|节日|圣诞|周末)快乐|新年好|过年好/,
    texts: ['同乐呀！愿你今天有好吃的，也有人陪。'],
    suggestions: ['谢谢你', '今天很开心'],
  },
  {
    about: /结婚|怀孕|喜酒|订婚|满月|当(?:爸爸|妈妈|爷爷|奶奶|外婆|外公)|乔迁/,
    texts: ['是喜事呀，替他们高兴。'],
    suggestions: ['今天很开心', '谢谢你'],
  },
  {
    about:
      /开心|高兴|太好了|太棒了|成功|终于|(?:通过|考过|考上|拿到|录取)[^没不]{0,8}了|升职|恭喜|涨工资|好消息|幸福|好幸运|第一|满分|[得获中]奖|被[^，,。]{0,4}夸|表扬|冠军|抽中|学会|会(?:走路|说话|叫人)了|戒[烟酒糖]|坚持|瘦了|好起来|和好|爽$|(?:真|特别|好|超|太|可)(?:香|甜|美|好看|好吃|好喝|好听|好玩|漂亮|舒服)/,
    texts: ['真好，隔着屏幕都替你高兴！', '值得庆祝一下！这一路你自己最清楚有多不容易。', '听着心里就亮堂。'],
    suggestions: ['谢谢你', '今天有什么安排'],
    isDear: true,
  },
  {
    about: /彩虹|晚霞|日落|日出|夕阳|星星|月亮|下大?雪了|花开了|开花了/,
    texts: ['真好。这样的一眼，值得多停一会儿。', '能看见这些，今天就不算白过。'],
    suggestions: ['今天很开心', '谢谢你'],
    isDear: true,
  },
  {
    about: /感动|眼泪|鼻子一?酸|泪目/,
    texts: ['能让眼泪下来的，都是碰到心里去了。', '这一刻，值得记很久。'],
    suggestions: ['有点想哭', '谢谢你'],
    isDear: true,
  },
  {
    about: /居然|竟然|没想到|原来|你猜/,
    texts: ['真的呀？这可没想到。', '还有这样的事，真新鲜。'],
    suggestions: ['是真的', '今天很开心'],
  },
  {
    about: /没睡好|没睡着|睡不踏实|醒了?好几次/,
    texts: ['没睡好的日子，做什么都费劲。今天慢一点，能眯一会儿就眯一会儿。'],
    suggestions: ['有点困', '谢谢你'],
    isNoYes: true,
  },
  {
    about: /晚安|(?:去|要|先|该)睡了|睡觉(?:了|去)|失眠|睡不着/,
    texts: ['那就把今天放在这里吧，没做完的留给明天。晚安，做个轻一点的梦。'],
    suggestions: ['晚安', '有点睡不着'],
  },
  {
    about: /早上好|早安|^早[啊呀]?[!！。]*$/,
    texts: ['早呀！今天感觉怎么样？'],
    suggestions: ['今天很开心', '还有点困'],
  },
  {
    about: /中午好|下午好|晚上好/,
    texts: ['你好呀，今天过得怎么样？'],
    suggestions: ['今天很开心', '有点累'],
  },
  {
    about: /谢谢|感谢|多谢|谢啦/,
    texts: ['不客气，能帮上忙就好。', '跟我不用这么客气，随时叫我。'],
    suggestions: ['晚安', '今天有什么安排'],
  },
  {
    about: /再见|拜拜|回头见|先这样|下次聊/,
    texts: ['好，去忙吧。想说话的时候我都在。'],
    suggestions: ['谢谢你', '晚安'],
  },
  {
    about: /你(?:真|好|太|很|最)(?:棒|好|聪明|可爱|厉害|贴心|温柔)|(?:爱|喜欢|想)你(?:了|呀|哦)?[!！~。]*$/,
    texts: ['听你这么说，我也很开心。有你来说说话，真好。'],
    suggestions: ['今天很开心', '今天有什么安排'],
  },
  {
    about: /你(?:真|好|太|很|怎么这么)(?:笨|傻|差|烂|蠢|没用)|听不懂人话|答非所问|没用的?东西|什么都不会/,
    texts: ['对不起，让你失望了。换个短一点的说法，我再试一次；做不到的我会直说。'],
    suggestions: ['你能做什么', '没关系'],
  },
  {
    about: /你(?:怎么|为什么)(?:没|不|又|老是)|你[没不](?:懂|明白)/,
    texts: ['对不起，这次没帮上你。想让我记着的事，带上时间再说一遍就好。'],
    suggestions: ['没关系', '今天有什么安排'],
    isNoYes: true,
  },
  {
    about: /^你(?:会|能)?(?:不会)?(?:一直|永远|离开)/,
    texts: ['会的。你什么时候来，我都在这里。'],
    suggestions: ['谢谢你', '晚安'],
    isNoYes: true,
  },
  {
    about: /^你的?(?:记性|能记|记得住|会忘|会不会忘)/,
    texts: ['你让我记住的，我都留着，问一声就有。'],
    suggestions: ['你记得我什么', '谢谢你'],
    isNoYes: true,
  },
  {
    about: /^你(?:最|也)?(?:喜欢|爱|讨厌|想要)[^，,。]{0,6}(?:什么|谁|哪|吗)/,
    texts: ['我没有眼睛，也没有舌头，喜欢的是听你说话。你呢？'],
    suggestions: ['今天很开心', '有点累'],
    isNoYes: true,
  },
  {
    about: /^(?:真的(?:吗|假的)|是吗|为什么|为啥|然后呢|怎么说)[?？!！]*$/,
    texts: ['我知道的就这些，不敢往下编。'],
    suggestions: ['好吧', '讲个笑话'],
    isNoYes: true,
  },
  {
    about: /^[^\p{L}\p{N}]+$/u,
    texts: ['我在。想说什么，慢慢来。'],
    suggestions: ['今天有点累', '讲个笑话'],
    isNoYes: true,
  },
  {
    about: /陪我(?:聊|说)|随便[说聊]|聊聊|聊天|说说话/,
    texts: ['好呀，我听着。现在心里最惦记的是哪一件事？'],
    suggestions: ['有点累', '今天很开心'],
    isNoYes: true,
  },
  {
    about: /想写[点些]?(?:什么|东西)/,
    texts: ['那就从今天最想留下的一幕写起，一句话也算。说给我，我来记。'],
    suggestions: ['今天很开心', '有点累'],
    isNoYes: true,
  },
  {
    about: /天气(?:真|很|太|特别|不错|好)|阳光|出太阳/,
    texts: ['这样的天，什么都不做也舒服。'],
    suggestions: ['今天很开心', '有点累'],
  },
  {
    about: /饿了|[好点]饿|好渴|渴了/,
    texts: ['先去吃点热的，别饿着自己。别的事等你吃饱了再说。'],
    suggestions: ['谢谢你', '今天有什么安排'],
  },
  {
    about: /对不起|不好意思|抱歉/,
    texts: ['没关系的，别放在心上。'],
    suggestions: ['谢谢你', '今天有什么安排'],
  },
  {
    about: /你好|您好|在吗|在不在|^在不|^hi\b|^hello|^嗨|^哈[喽啰]|^小汐[!！~，,。?？]*$/i,
    texts: ['在呢。今天过得怎么样？', '你好呀，我是小汐。待办、记账、日记、目标，说一句就好。'],
    suggestions: ['今天很开心', '有点累'],
    isNoYes: true,
  },
  {
    about:
      /^(?:好[的吧呀啊哦]?|是(?:真)?的|嗯+|哦+|噢|行|可以|知道了|明白了?|没关系|没事了?|ok|哈+|嘻+|嘿+|呵+)[。!！~，,]*$/i,
    texts: ['嗯嗯。想到什么随时跟我说。'],
    suggestions: ['今天有什么安排', '你能做什么'],
  },
]

/** Told after something sad. */
const STILL_SAD = ['嗯，这话听着心里是不好受。慢慢说，我在。', '我在听。你已经很不容易了。', '想说多少都行，我不急。']

/** What a story without a feeling is about. It may still be planned, so these come last. */
const STORIES: readonly [RegExp, readonly string[]][] = [
  [/(?:^|我们?家?)(?:小?孙子|小?孙女|孩子(?!他)|宝宝|女儿|闺女|儿子|娃)|小宝/, ['孩子一天一个样，这些小事最耐看。']],
  [/梦[见到]|做了?个?梦/, ['醒了还记得这么清楚，是个有分量的梦。']],
  [/猫|狗子?|鹦鹉|仓鼠/, ['有它在，家里就不冷清。']],
  [/花(?:开|苞)|开花|发芽|番茄|绿萝|茉莉|月季|兰花|院子|阳台/, ['花草有它们自己的时间，看着心就静了。']],
  [/[吃喝煮炖包]了?[^，,。]{0,4}[顿碗锅盘]|火锅|烧烤|饺子/, ['热乎乎的一顿，比什么都实在。']],
  [/碰到|碰见|遇到|遇见|聚会|见了?面|老同[学事]/, ['这么巧碰上，话一下子就多起来了吧。']],
  [/跑了|跑步|散步|爬山|游泳|骑车|打球|健身/, ['动一动，人也松快些。']],
]
const LISTENED = ['嗯，我听着呢。', '原来是这样。', '谢谢你讲给我听。', '嗯，你说，我在。']

/** Whoever tells more tells of many things, and one word of feeling doesn't answer them all. */
const MOST_LETTERS = 120
const MARKS = /[，,。！!；;~\s]+|(?<=[?？])(?=[^?？])/
/** Somebody asked for it, or it might be so: nothing that 小汐 is to do. */
const TOLD = new RegExp(
  `(?:${OTHERS}|老[一-龥]|师|板|医生|邻居|有人)[^，,。！!？?]{0,12}(?:说|问|讲|叫|喊|让|请|催|提醒|帮|给|约)|要是|如果|假如|就好了|谢|以前|小时候|你(?:怎么|为什么)[没不]`,
)
const FOR_ME =
  /^(?:小汐|你|请|麻烦|拜托|那|再|先|就|现在|能不能|可不可以|可以|能|我想让?|我要)*(?:(?:请你?|帮|教|替)我(?!们)|帮忙|帮(?=[^我]{2})|给我(?!.*了)|打开|关闭|关掉|设置|删除|取消(?!了)|新建|创建|添加|播放|停止|[查找搜量算写画录换改调加放发记](?:一?下|一?[个条张首段份点些]|成|到(?!了)))/
const TO_ME = /(?:提醒|叫)我(?!.*了)|^你?(?:能不能|可不可以)|^把(?!.*[了过着])|^请(?![问我])/
const QUESTION =
  /[?？]$|吗$|(?<!(?:还|没|正|在|着|才|可|不)[^，,。]{0,8})呢$|为什么|(?<!(?:^|[^有])没有?)(?:怎么|什么|啥|谁|哪)(?![都也]|这么|那么)|多[少久大高远长重]|(?<![十好这那])几[个点天号]?|来着|([会是有要能行])不\1|可不可以/
/** What has happened, or how it is. */
const STORY = /了|过|着|觉得|感觉|昨天|今天|刚|最近|没|我|真|好|太|很|又|[呀啊]$/
/** Asks for something without saying for whom: 亮度调到最低 */
const ORDER =
  /[调设改换切开关删停发存导打](?:到|成|为|掉|开|出|给)|^(?:来|推荐|[念唱画讲]一?[首个幅段])|^(?:总结|翻译|解释|介绍|分析|整理)一?下/
export const isTold = (text: string) =>
  !isWish(text) && !isQuestion(text) && (STORY.test(text) || (text.length > 4 && !ORDER.test(text)))

const isWish = (text: string) => {
  const clauses = text.split(MARKS)
  if (/^(?:小汐|请|麻烦|[，,\s])*(?:帮我|给我(?!.*了)|麻烦你|请你)/.test(text)) return true
  return !TOLD.test(text) && clauses.some((clause) => FOR_ME.test(clause) || TO_ME.test(clause))
}
const isQuestion = (text: string) => QUESTION.test(text.split(MARKS).filter(Boolean).at(-1) ?? '')
/** In any of its clauses. */
export const asksSomething = (text: string): boolean => text.split(MARKS).some((clause) => QUESTION.test(clause))

const findAnswer = (text: string): Answer | undefined => {
  if (IN_DANGER.about.test(text)) return IN_DANGER
  if (SHARED_GOAL.test(text)) return ANSWERS[0]
  if (text.length > MOST_LETTERS) return undefined
  const [wants, asks] = [isWish(text), isQuestion(text)]
  return ANSWERS.find(({ about, isNoYes, isAdvice }) => (wants ? isAdvice : isNoYes || !asks) && about.test(text))
}

/** Has a kind word for it. */
export const isTalk = (text: string): boolean => !!findAnswer(text)

/** 我叫小陈 · 大家都叫我老王 · 我是李阿姨 */
const NAME =
  /(?:^|[，,。！!\s])(?:我(?:的名字)?叫|(?:大家|别人|朋友)都?叫我|叫我|我是(?=[小老阿][^，,。\s](?:$|[，,。\s])|[小老阿]?[^，,。\s一名个位的](?:阿姨|叔叔?|大爷|大妈|老师|[姐哥])))([一-龥]{0,4}?[a-z]{0,12}?)(?:就[好行]|吧|呀|啊|哦)?(?=$|[，,。！!~\s])/i
const FAMILY_NAME = /(?:^|[，,。！!\s])我姓([一-龥])(?=$|[，,。！!~\s])/
const NO_NAME = /什么|一起|起|醒|他|她|去|来/

export function nameIn(text: string): string | undefined {
  const [, name = ''] = NAME.exec(text) ?? []
  return name && !NO_NAME.test(name) ? name : undefined
}

/** Sentences that work, near what was asked for. */
const NEAR: readonly [RegExp, readonly string[]][] = [
  [/日记|随记|笔记|写|文章|总结|记录/, ['写日记：今天风很大', '记一下，楼下的桂花开了', '整理今天的日记']],
  [/钱|账|花销|工资|收入|支出|预算|贷|元|块/, ['午饭花了 26 元', '工资到账 8000 元', '这个月花了多少']],
  [/颜色|主题|字|斜体|壁纸|背景|界面|图标|皮肤|深色|浅色|[红蓝绿紫黑白]色/, ['换成深色', '换成绿色的主题', '撤销换肤']],
  [/声|音|歌|听|播/, ['放点雨声', '说慢一点', '推荐一段睡前冥想']],
  [/学习|复习|专注|番茄|计时|看书|考试/, ['专注 25 分钟', '明天下午两点提醒我复习', '定个目标：三个月读完 12 本书']],
  [
    /睡|累|放松|冥想|压力|体|锻炼|运动|减肥|健身|拉伸|血压|血糖|心率/,
    ['推荐一段睡前冥想', '来一套肩颈放松', '我想养成每天散步的习惯'],
  ],
  [/习惯|打卡|坚持|目标|计划|plan/i, ['我想养成每天喝水的习惯', '定个目标：三个月读完 12 本书', '今天有什么安排']],
  [/找|查|搜|哪|照片|文件|资料|以前|上次/, ['找一下上周的日记', '找一下海边的照片', '我有哪些日记']],
  [
    /点|时间|提醒|闹钟|明天|后天|每天|[周月]|日程|安排|待办|几号/,
    ['明天下午三点提醒我取快递', '每天早上八点提醒我喝水', '今天有什么安排'],
  ],
]
const USUAL = ['明天下午三点提醒我取快递', '午饭花了 26 元', '推荐一段睡前冥想']
/** Somebody may have asked for something: what sounds like a yes would be believed. */
const NOT_UNDERSTOOD = ['这句话我没听懂，什么也没有做。', '这件事我还不会，什么也没有做。']
const NO_ANSWER = [
  '这个我答不上来，说错了反而误事。你自己记下的事，倒都可以问我。',
  '这个我答不了，不想随便说一个给你。',
]

export const KEEP_STORY = '记进随记'
const ASK_KEEP = '想把它留下来吗？'
/** Asked after every other story, it would be a form to fill in. */
const ANSWERS_BETWEEN = 10
const LEAST_KEPT = 12

interface Answered {
  text: string
  suggestions?: [string, string]
  /** What would have worked, or what can be done with it. */
  choices?: readonly string[]
  /** Stands above those. */
  question?: string
}

/** What was said in this chat before, the latest first. */
interface Before {
  earlier: readonly string[]
  answers: readonly string[]
}

/** The same words in the same chat get another answer the next time. */
export function answerTo(
  text: string,
  turn: number,
  { earlier, answers }: Before = { earlier: [], answers: [] },
): Answered {
  const pick = (texts: readonly string[]) => {
    const inTurn = texts.map((_, at) => texts[(turn + at) % texts.length]!)
    return (
      inTurn.find((each) => !answers.slice(0, 2 * texts.length).some((said) => said.startsWith(each))) ?? inTurn[0]!
    )
  }
  const name = nameIn(text)
  const [, family] = FAMILY_NAME.exec(text) ?? []
  if (name) return { text: `${name}，你好呀！今天过得怎么样？`, suggestions: ['今天很开心', '有点累'] }
  if (family)
    return { text: `你好呀，很高兴认识姓${family}的你。今天过得怎么样？`, suggestions: ['今天很开心', '有点累'] }

  const found = findAnswer(text)
  const isStory = isTold(text)
  const wasSad = earlier.slice(0, 2).some((words) => findAnswer(words)?.isSad)
  if (found || isStory) {
    const about = STORIES.find(([words]) => words.test(text))?.[1]
    const said = pick(found?.texts ?? (wasSad ? STILL_SAD : [...(about ?? []), ...LISTENED]))
    const wasAsked = answers.slice(0, ANSWERS_BETWEEN).some((each) => each.endsWith(ASK_KEEP))
    const isDear = (found ? found.isDear : text.length > MOST_LETTERS) && text.length >= LEAST_KEPT
    if (isStory && isDear && !wasAsked) return { text: said, question: ASK_KEEP, choices: [KEEP_STORY, '不用了'] }
    return { text: said, suggestions: found?.suggestions }
  }
  const near = NEAR.find(([words]) => words.test(text))?.[1]
  if (isQuestion(text) && !isWish(text)) return { text: pick(NO_ANSWER), choices: near }
  return { text: pick(NOT_UNDERSTOOD), choices: near ?? USUAL }
}
