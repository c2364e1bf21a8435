import type { PromisedTable } from '../plain'

const treasure = 'treasure_id treasure_name treasure_sub_name treasure_image treasure_price treasure_url relate_type'

const post = `content_id content_type content_title content content_image content_image_thumb_mid image_num content_video
  content_cover content_cover_width content_cover_height member { headimg nickname } member_id is_self is_follow is_like
  like_num comment_num view_num community_comments_status comment_moderation_status status refuse_reason create_time
  category_id category_name topic_list { topic_id topic_name } treasure_list { ${treasure} }`

const reply = `comment_id content_id parent_comment_id member_id member { headimg nickname } replyMember { nickname } level
  comment_content like_num is_like create_time`
const comment = `${reply} first_comment_id reply_num child_list { ${reply} }`

const person = 'headimg nickname content_create_time is_follow'

const coupon = 'coupon_id price title type_name min_condition_money num valid_type valid_end_time length'
const task = `rule_id type activity_name num my_num reward_status is_join join_type { name sub { name } sub_all } start_time end_time
  reward_json { point balance coupon { ${coupon} } } rewarded_detail { point balance coupon_json { ${coupon} } create_time }`

export default {
  'sow_community/config': 'is_open_post is_open_recommend is_open_reward',
  'sow_community/category/list': 'category_id category_name',
  'sow_community/topic/list': 'recommend_list { topic_id topic_name } list { topic_id topic_name }',
  'sow_community/treasure': `data { ${treasure} } last_page`,
  'sow_community/treasure/content': `treasure_info { treasure_image treasure_name count } list { data { ${post} } }`,
  'sow_community/content': `data { ${post} } current_page last_page total`,
  'sow_community/content/my/list': `data { ${post} }`,
  'sow_community/content/like/list': `data { ${post} }`,
  'sow_community/content/*': `${post} topic_ids treasure_ids`,
  'GET sow_community/comment': `data { ${comment} } current_page last_page total`,
  'POST sow_community/comment': comment,
  'sow_community/follow/member': `data { follow_member_id ${person} }`,
  'sow_community/follow/fans': `data { member_id ${person} }`,
  'sow_community/member': 'member_id headimg nickname is_self is_follow follow_num fans_num like_num',
  'sow_community/member/recommend': 'data { member_id headimg nickname content_num fans_num is_follow content_list { content_id content_type content_cover } }',
  'sow_community/reward/list': `list { ${task} }`,
  'sow_community/reward/detail': task,
} satisfies PromisedTable
